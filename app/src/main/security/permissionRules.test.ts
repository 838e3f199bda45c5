/*
 * Registers the rules on a fake session and puts each permission to both handlers, the one for
 * requests and the one for checks, which must agree.
 */
import type { Session } from 'electron'
import { expect, it, vi } from 'vitest'
import { setupPermissionRules } from './permissionRules'

it.each([
  ['media', ['audio'], true],
  ['media', ['video'], false],
  ['media', ['video', 'audio'], false],
  // A screen capture request lists no media types.
  ['media', [], false],
  ['clipboard-sanitized-write', undefined, true],
  ['local-network-access', undefined, true],
  ['loopback-network', undefined, true],
  ['clipboard-read', undefined, false],
  ['openExternal', undefined, false],
  ['geolocation', undefined, false],
])('%s %j is granted: %s', (permission, mediaTypes, isGranted) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const session = { setPermissionRequestHandler: vi.fn(), setPermissionCheckHandler: vi.fn() }
  setupPermissionRules(session as unknown as Session)

  const decide = vi.fn()
  // Permissions other than media come without a `mediaTypes` field, and the handler must cope with
  // its absence.
  session.setPermissionRequestHandler.mock.lastCall?.[0]({}, permission, decide, mediaTypes ? { mediaTypes } : {})
  expect(decide).toHaveBeenCalledExactlyOnceWith(isGranted)
  const check = session.setPermissionCheckHandler.mock.lastCall?.[0]
  // A check names a single media type, so the row with video and audio is checked as video, and
  // the empty list as undefined.
  expect(check({}, permission, 'file:///', { mediaType: mediaTypes?.[0] })).toBe(isGranted)
})
