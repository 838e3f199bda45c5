/*
 * Follows one module-level memory of the last report through a series of calls, so the order of
 * the steps matters.
 */
import { expect, it, vi } from 'vitest'
import { reportDesktopProviderMode } from './desktopProviderModeReport'

it('writes each mode change once per account, and retries after a failure', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const now = new Date('2026-01-02T03:04:05Z')
  const update = vi.fn(async (_values: object): Promise<{ error: unknown }> => ({ error: null }))
  const ada = { id: 'ada', desktop_provider_mode: null }
  const ben = { id: 'ben', desktop_provider_mode: 'cloud' }
  const report = async (profile: typeof ada | typeof ben, mode: string) => {
    const answer = await reportDesktopProviderMode(profile, { mode, update, now })
    return answer.reported || answer.reason
  }

  // The second call starts while the first still awaits its update, and already finds 'local'
  // remembered.
  expect(await Promise.all([report(ada, 'local'), report(ada, 'local')])).toEqual([true, 'unchanged'])
  expect(update.mock.calls).toEqual([
    [{ desktop_provider_mode: 'local', desktop_provider_mode_updated_at: '2026-01-02T03:04:05.000Z' }],
  ])
  expect(await report(ada, 'unknown')).toBe('unavailable')
  // The memory belongs to ada, so ben's mode is compared with his profile.
  expect(await report(ben, 'cloud')).toBe('unchanged')
  update.mockResolvedValueOnce({ error: new Error('offline') })
  expect(await report(ada, 'cloud')).toBe('failed')
  // The failure put back 'local', so 'cloud' counts as a change again.
  expect(await report(ada, 'cloud')).toBe(true)
})
