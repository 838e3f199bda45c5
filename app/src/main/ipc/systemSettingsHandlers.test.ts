/*
 * Checks the settings and permission channels by calling their handlers through the test channels,
 * with the platform and Electron's answers replaced. Each case compares the returned outcome, and
 * the first group also compares the calls that reached Electron.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { shell, systemPreferences } from '../../../testing/electron'
import { ask } from '../../../testing/testChannels'
import { setupSystemSettingsHandlers } from './systemSettingsHandlers'

// Vitest hoists this above the imports, so the handlers register where `ask` can find them.
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))

/**
 * The handlers read the platform on each request, so it can be replaced after they are set up.
 */
const onPlatform = (platform: NodeJS.Platform) => vi.spyOn(process, 'platform', 'get').mockReturnValue(platform)

beforeEach(() => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  setupSystemSettingsHandlers()
})
afterEach(() => {
  vi.restoreAllMocks()
})

it.each([
  ['darwin', { success: true }, 'x-apple.systempreferences:com.apple.preference.security?Privacy_Accessibility'],
  ['win32', { success: false, error: 'unsupported-platform' }, undefined],
] as const)('opens the accessibility settings where they exist: %s', async (platform, expected, link) => {
  onPlatform(platform)
  // The mock is shared by the cases, so calls from an earlier one must not count.
  shell.openExternal.mockClear()
  expect(await ask('open-system-accessibility-settings')).toEqual(expected)
  // Flattening turns [[link]] into [link], and no calls into [].
  expect(shell.openExternal.mock.calls.flat()).toEqual(link ? [link] : [])
  // Only this prompt makes macOS list the application there.
  expect(systemPreferences.isTrustedAccessibilityClient.mock.calls).toEqual(link ? [[true]] : [])
})

// The second column is the user's answer to the prompt, undefined where no prompt is expected.
it.each([
  ['granted', undefined, { success: true, status: 'granted', prompted: false }],
  ['restricted', undefined, { success: false, status: 'restricted', prompted: false }],
  ['not-determined', true, { success: true, status: 'granted', prompted: true }],
  ['not-determined', false, { success: false, status: 'denied', prompted: true }],
])(
  'prompts for the microphone on macOS only while access is undetermined: %s, %s',
  async (status, isGranted, expected) => {
    onPlatform('darwin')
    systemPreferences.getMediaAccessStatus.mockReturnValue(status as never)
    systemPreferences.askForMediaAccess.mockResolvedValue(Boolean(isGranted))
    expect(await ask('request-microphone-access')).toEqual(expected)
  },
)

it('reports an unknown status when macOS cannot be queried', () => {
  onPlatform('darwin')
  systemPreferences.isTrustedAccessibilityClient.mockImplementation(() => {
    throw new Error('No answer')
  })
  // A failed query must give null, because false would mean that macOS had refused trust.
  expect(ask('get-accessibility-status')).toMatchObject({ supported: true, trusted: null, error: 'status-unavailable' })
})
