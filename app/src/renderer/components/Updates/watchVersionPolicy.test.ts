/*
 * Counts policy fetches under a fake clock, to pin down when the half-hour timer skips its check
 * and that stopping ends both events and timer.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../../testing/testPages'
import { fetchVersionPolicy } from '../../../services/releases/versionControl'
import { watchVersionPolicy } from './watchVersionPolicy'

// The automatic mock returns no policy, so each check ends after the fetch.
vi.mock('../../../services/releases/versionControl')

const HALF_HOUR_MS = 1_800_000

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.resetAllMocks()
})

// The focus adds a second check to the first one. With 100 s left the timer finds a check younger
// than 120 s and skips; with 130 s left it makes the third.
it.each([
  { secondsBefore: 100, checks: 2 },
  { secondsBefore: 130, checks: 3 },
])(
  'has made $checks checks when the focus came $secondsBefore s before the timer',
  async ({ secondsBefore, checks }) => {
    vi.useFakeTimers()
    const page = openTestPage({ desktopAPI: { getAppVersion: async () => '1.0.0' } })
    vi.stubGlobal('document', new EventTarget())
    const stop = watchVersionPolicy('win32', () => {})
    await vi.advanceTimersByTimeAsync(HALF_HOUR_MS - secondsBefore * 1000)
    page.dispatchEvent(new Event('focus'))
    await vi.advanceTimersByTimeAsync(secondsBefore * 1000)
    expect(fetchVersionPolicy).toHaveBeenCalledTimes(checks)

    stop()
    page.dispatchEvent(new Event('online'))
    await vi.advanceTimersByTimeAsync(HALF_HOUR_MS)
    expect(fetchVersionPolicy).toHaveBeenCalledTimes(checks)
  },
)
