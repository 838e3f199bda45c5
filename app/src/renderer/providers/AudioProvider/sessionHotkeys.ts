/** Hotkeys that act on earlier text: regenerate it, paste it again, or add the selection to the glossary. */

import { getSmartGlossary, saveSmartGlossary } from '../../../services/settings/glossarySettings'
import { findNewestEntry, getTranscriptionHistory } from '../../../services/settings/historySettings'
import { persistSnapshotNow } from '../../../services/settings/persistentSnapshot'
import { sendSettingsUpdate } from '../../../services/settings/setting'
import {
  NO_SPEECH_DETECTED,
  REGENERATION_CANCELLED,
  type RegenerationResult,
  regenerateFromBlob,
  regenerateHistoryEntry,
  regenerateLatestEntry,
} from '../../../services/transcriptRegenerator'
import { getEntryConversationTurns, isContextActionEntry } from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'
import type { TranscriptionStatusReport } from '../../../shared/transcriptionStatus'
import type { CancelledClip } from './cancelledRecording'
import type { DictationStore } from './dictationState'

/** Ignores the auto-repeat of a held key. */
const REPEATED_PASTE_MS = 400
/** Speech services ignore longer terms. */
const LONGEST_TERM = 80

export function createSessionHotkeys(state: DictationStore, takeCancelledClip: () => CancelledClip | undefined) {
  let lastPasteAt = Number.NEGATIVE_INFINITY

  function showHint(shortcutInfo: string, forMs: number): void {
    state.set({ shortcutInfo })
    state.scheduleReadyHint(forMs)
  }

  /** Recovers the recording that was just cancelled, or else regenerates the newest history entry. */
  async function regenerateLatest(): Promise<void> {
    const cancelled = takeCancelledClip()
    const hint = cancelled
      ? describe(await recover(cancelled), 'Transcript recovered.', 'Recovery failed. Try again.')
      : describe(await regenerateLatestEntry({}), 'Transcript regenerated.', 'Regeneration failed. Try again later.')
    showHint(hint, 2000)
  }

  function pasteLatest(): void {
    const now = performance.now()
    if (now - lastPasteAt < REPEATED_PASTE_MS) return
    lastPasteAt = now
    const latest = findNewestEntry(
      ({ text, status = 'completed', kind }) => Boolean(text) && status === 'completed' && kind !== 'file',
    )
    if (latest) window.desktopAPI.insertText(`${textToPaste(latest)} `)
    showHint(latest ? 'Pasted latest transcript.' : 'No transcripts available to paste.', 1800)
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

const FAILURES = new Map([
  [REGENERATION_CANCELLED, 'Regeneration cancelled.'],
  [NO_SPEECH_DETECTED, 'No speech detected.'],
  ['NO_ELIGIBLE_ENTRY', 'No transcripts available for regeneration.'],
  ['resource-exhausted', 'Cloud перегружен. Повторите через пару секунд.'],
])

function describe(result: RegenerationResult, success: string, otherFailure: string): string {
  if (!result.success) return FAILURES.get(result.error) ?? otherFailure
  return result.contextAction ? 'Showing your last Ask Vudedir answer.' : success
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
  if (term.length > LONGEST_TERM) throw new Error('The selected text is too long for a term.')
  saveSmartGlossary([...terms, term])
  sendSettingsUpdate('smartGlossary', getSmartGlossary())
  void persistSnapshotNow()
  return ['glossary-added', { term }]
}
