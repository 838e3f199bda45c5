/** Hotkeys that act on earlier text: regenerate it, paste it again, or add the selection to the glossary. */

import { getSmartGlossary, saveSmartGlossary } from '../../../services/settings/glossarySettings'
import { findNewestEntry, getTranscriptionHistory } from '../../../services/settings/historySettings'
import { persistSnapshotNow } from '../../../services/settings/persistentSnapshot'
import { sendSettingsUpdate } from '../../../services/settings/setting'
import {
  NO_ELIGIBLE_ENTRY,
  type RegenerationResult,
  regenerateFromBlob,
  regenerateHistoryEntry,
  regenerateLatestEntry,
} from '../../../services/transcriptRegenerator'
import { getEntryConversationTurns, isContextActionEntry } from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'
import type { TranscriptionStatusReport } from '../../../shared/transcriptionStatus'
import type { CancelledClip } from './cancelledRecording'

/** Ignores the auto-repeat of a held key. */
const REPEATED_PASTE_MS = 400
/** Speech services ignore longer terms. */
const LONGEST_TERM = 80

export function createSessionHotkeys(takeCancelledClip: () => CancelledClip | undefined) {
  let lastPasteAt = Number.NEGATIVE_INFINITY

  /** Recovers the recording that was just cancelled, or else regenerates the newest history entry. */
  async function regenerateLatest(): Promise<void> {
    const cancelled = takeCancelledClip()
    const result = await (cancelled ? recover(cancelled) : regenerateLatestEntry({}))
    if (!result.success && result.error === NO_ELIGIBLE_ENTRY) {
      window.desktopAPI.sendTranscriptionStatus('nothing-to-recover')
    }
  }

  function pasteLatest(): void {
    const now = performance.now()
    if (now - lastPasteAt < REPEATED_PASTE_MS) return
    lastPasteAt = now
    // During a regeneration and after a failed one, the earlier text is still there.
    const latest = findNewestEntry(({ text, status, kind }) => Boolean(text) && status !== 'pending' && kind !== 'file')
    if (latest) window.desktopAPI.insertText(`${textToPaste(latest)} `)
    else window.desktopAPI.sendTranscriptionStatus('nothing-to-paste')
  }

  return { regenerateLatest, pasteLatest, addToGlossary }
}

/** The text of an Ask entry also holds the question and the selection. */
function textToPaste(entry: HistoryEntry): string {
  const turns = isContextActionEntry(entry) ? getEntryConversationTurns(entry) : null
  return turns?.at(-1)?.answer ?? entry.text
}

async function recover({ audioBlob, entry }: CancelledClip): Promise<RegenerationResult> {
  const timestamp = await entry
  // The user may have deleted the entry since.
  const isInHistory = getTranscriptionHistory().some((other) => other.timestamp === timestamp)
  return timestamp && isInHistory
    ? regenerateHistoryEntry({ timestamp, replaceExisting: true })
    : regenerateFromBlob(audioBlob, {})
}

function addToGlossary(selection: string): void {
  const term = selection.replace(/\s+/g, ' ').trim()
  try {
    window.desktopAPI.sendTranscriptionStatus(...keepTerm(term))
  } catch (error) {
    console.error('The selection could not be added to the glossary:', error)
    window.desktopAPI.sendTranscriptionStatus('glossary-error')
  }
}

function keepTerm(term: string): TranscriptionStatusReport {
  if (!term) return ['glossary-no-selection']
  const terms = getSmartGlossary()
  // Two terms that differ only in case would contradict each other.
  if (terms.some((known) => known.toLowerCase() === term.toLowerCase())) return ['glossary-duplicate', { term }]
  if (term.length > LONGEST_TERM) return ['glossary-too-long']
  saveSmartGlossary([...terms, term])
  sendSettingsUpdate('smartGlossary', getSmartGlossary())
  void persistSnapshotNow()
  return ['glossary-added', { term }]
}
