/*
 * Fetches the version policy, evaluates the installed version against it and hands the result to
 * `onNotice`. The start, the timer and the page events all run the same `check`, which records its
 * start time so that the timer can skip when another trigger was recent. Stopping removes the
 * listeners and the timer, and silences a check still under way.
 */
import { buildUpdateLinks, resolveMacFeedUrl } from '../../../services/releases/updateLinks'
import { evaluateVersionStatus, fetchVersionPolicy } from '../../../services/releases/versionControl'
import { translatedReasons, type UpdateNotice } from './versionNotice'

const CHECK_EVERY_MS = 1_800_000
const SHORTEST_PAUSE_MS = 120_000

/** Checks now, regularly, and whenever the user or the network comes back. Returns a function that stops it. */
export function watchVersionPolicy(platform: string, onNotice: (notice: UpdateNotice) => void): () => void {
  const watch = new AbortController()
  const { signal } = watch
  let checkedAt = 0

  async function check() {
    checkedAt = performance.now()
    try {
      const notice = await evaluatePolicy(platform)
      if (notice && !signal.aborted) onNotice(notice)
    } catch (error) {
      console.warn('Failed to evaluate version policy', error)
    }
  }

  void check()
  const timer = setInterval(() => performance.now() - checkedAt >= SHORTEST_PAUSE_MS && check(), CHECK_EVERY_MS)
  window.addEventListener('focus', check, { signal })
  window.addEventListener('online', check, { signal })
  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && check(), { signal })
  return () => {
    watch.abort()
    clearInterval(timer)
  }
}

async function evaluatePolicy(platform: string): Promise<UpdateNotice | undefined> {
  const version = await window.desktopAPI.getAppVersion()
  const policy = await fetchVersionPolicy()
  // With no policy `onNotice` is not called, so the caller keeps its last notice.
  if (!policy) return undefined
  if (platform === 'darwin') {
    // Awaited so that the feed is set before the notice can offer an update, and caught here so
    // that a refused feed still lets the notice through.
    await window.desktopAPI.appUpdater
      .setFeedUrl(resolveMacFeedUrl(policy))
      .catch((error) => console.warn('Failed to configure macOS updater feed URL', error))
  }
  const { status, reason = '' } = evaluateVersionStatus(version, policy, translatedReasons())
  const links = buildUpdateLinks(policy, platform, await window.desktopAPI.getProcessor())
  return { status, reason, links, latestVersion: policy.latestVersion }
}
