/*
 * Reads the installed version, compares it with the state saved on the device and fetches that
 * version's notes only while they are unseen. `unseen` drives the rest: it starts the fetch, gates
 * the returned entries and is what `markSeen` builds the new state from.
 */
import { useEffect, useState } from 'react'
import { fetchChangelog } from '../../../services/releases/changelog'
import {
  type ChangelogEntry,
  deviceStorage,
  normalizeReleaseVersion,
  readWhatsNewState,
  saveWhatsNewState,
  shouldAnnounceRelease,
  type WhatsNewState,
} from '../../../services/releases/whatsNewState'

const RETRY_PAUSE_MS = 60_000

/** The installed version, and its notes as long as the user has not seen them. */
export function useAnnouncement() {
  const [installed, setInstalled] = useState<{ version: string; state: WhatsNewState }>()
  const [entries, setEntries] = useState<ChangelogEntry[]>([])
  const unseen = installed && shouldAnnounceRelease(installed.state, installed.version) ? installed : undefined

  useEffect(() => {
    window.desktopAPI.getAppVersion().then(
      (given) => {
        const version = normalizeReleaseVersion(given)
        if (version) setInstalled({ version, state: readWhatsNewState(deviceStorage, version) })
      },
      (error) => console.warn('Failed to read the installed version', error),
    )
  }, [])

  useEffect(() => {
    if (!unseen) return
    // Lets the first call through. Later ones need 60 s since the last start, so a connection that
    // returns after 20 s fetches nothing and one after 70 s does.
    let startedAt = Number.NEGATIVE_INFINITY
    const fetchNotes = () => {
      if (performance.now() - startedAt < RETRY_PAUSE_MS) return
      startedAt = performance.now()
      // After a failure the next start or connection tries again.
      fetchChangelog(unseen.version, { exact: true }).then(setEntries, () => {})
    }
    fetchNotes()
    window.addEventListener('online', fetchNotes)
    return () => window.removeEventListener('online', fetchNotes)
  }, [unseen])

  return {
    version: installed?.version ?? null,
    entries: unseen ? entries : [],
    markSeen() {
      // The history can be closed when nothing is waiting to be announced, and then there is
      // nothing to save.
      if (!unseen) return
      const state = { ...unseen.state, seenThroughVersion: unseen.version }
      saveWhatsNewState(deviceStorage, state)
      // The new object makes `unseen` be worked out again, so that the entries can be withdrawn
      // without a restart.
      setInstalled({ ...unseen, state })
    },
  }
}
