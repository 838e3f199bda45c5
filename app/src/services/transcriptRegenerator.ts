/**
 * Transcribes a saved or cancelled recording again. As with a dictation, the text is stored in the history and pasted, and the
 * floating button shows the progress.
 */
import { isContextActionEntry } from '../shared/askHistory'
import { type HistoryEntry, isOnDeviceHistoryEntry, recordingOf } from '../shared/historyEntry'
import { untilAborted } from '../utils/untilAborted'
import { failureReason } from './failureKind'
import { failureReport } from './failureReport'
import { getProviderMode } from './providers'
import { type PasteLimit, startPasteLimit } from './recordingLimits'
import { loadRecording } from './recordings'
import { CANCELLED_ERROR } from './settings/historyEntryStatus'
import {
  addTranscriptionToHistory,
  findHistoryEntry,
  findNewestEntry,
  updateTranscriptionHistoryEntry,
} from './settings/historySettings'
import { getStorageNamespace } from './settings/storageNamespace'
import {
  beginCancellableRegeneration,
  isRegenerationCancelled,
  REGENERATION_CANCELLED,
} from './transcriptRegenerator/cancellation'
import { markRegenerationTakeover } from './transcriptRegenerator/takeover'
import { NO_SPEECH_DETECTED, type TranscriptionWishes, transcribeAgain } from './transcriptRegenerator/transcribeAgain'

export { REGENERATION_CANCELLED } from './transcriptRegenerator/cancellation'

interface RegenerationOptions extends TranscriptionWishes {
  /** For a click in the main window, which shows the text itself: it is pasted only if another program is in front by then. */
  isFromPage?: boolean
}

export interface RegenerationRequest extends RegenerationOptions {
  timestamp: number
  /** Overwrites the entry even if it already has text. */
  replaceExisting?: boolean
}

/** `contextAction`: the entry belongs to Ask and was handed over to it. */
export type RegenerationResult =
  { success: true; text?: string; contextAction?: true } | { success: false; error: string }

export const NO_ELIGIBLE_ENTRY = 'NO_ELIGIBLE_ENTRY'

/** One run per entry: a second request shares the first one's result. */
const activeRegenerations = new Map<number, Promise<RegenerationResult>>()

export async function regenerateHistoryEntry(request: RegenerationRequest): Promise<RegenerationResult> {
  const { timestamp } = request
  const entry = findHistoryEntry(timestamp)
  if (!entry) return { success: false, error: 'ENTRY_NOT_FOUND' }
  // Transcribed as a dictation, the question would be pasted and would overwrite its answer.
  if (isContextActionEntry(entry)) {
    window.desktopAPI.contextSession.requestRegenerate(timestamp)
    return { success: true, contextAction: true }
  }

  const active = activeRegenerations.get(timestamp)
  if (active) return active
  const run = regenerateEntry(entry, request).finally(() => activeRegenerations.delete(timestamp))
  activeRegenerations.set(timestamp, run)
  return run
}

/** The latest recording, whatever its outcome. */
const findLatestRecording = () =>
  findNewestEntry((entry) => Boolean(entry.audioTimestamp) || isContextActionEntry(entry))

/** Whether the hotkey for another try takes this entry. */
export const isLatestRecording = (timestamp?: number) => timestamp === findLatestRecording()?.timestamp

export async function regenerateLatestEntry(
  options: Omit<RegenerationRequest, 'timestamp'>,
): Promise<RegenerationResult> {
  const entry = findLatestRecording()
  if (!entry) return { success: false, error: NO_ELIGIBLE_ENTRY }
  return regenerateHistoryEntry({ replaceExisting: true, ...options, timestamp: entry.timestamp })
}

/** For a recording that has no entry in the history. */
export const regenerateFromBlob = (recording: Blob, options: RegenerationOptions): Promise<RegenerationResult> =>
  regenerate(async () => recording, options, { keep: (text) => addCompletedEntry({ text }) })

function regenerateEntry(entry: HistoryEntry, request: RegenerationRequest): Promise<RegenerationResult> {
  const { timestamp, status = 'completed' } = entry
  const audioTimestamp = recordingOf(entry)
  const serviceMode = getProviderMode()
  // An entry made on the device is never synced, even after a regeneration in another mode.
  const isOnDevice = isOnDeviceHistoryEntry(entry) || serviceMode === 'local'
  const origin = { serviceMode, ...(isOnDevice && { processedOn: 'device' as const }) }
  const load = () => loadRecording(audioTimestamp)

  if (status === 'completed' && !request.replaceExisting) {
    const keep = (text: string) => addCompletedEntry({ text, audioTimestamp, ...origin })
    return regenerate(load, request, { keep })
  }
  // An account switch cancels the run, and the outcome must still be written to this account's entry.
  const namespace = getStorageNamespace()
  const update = (changes: Partial<HistoryEntry>) => updateTranscriptionHistoryEntry(timestamp, changes, namespace)
  const now = Date.now()
  // A dictation that is still processing this recording then drops its own result.
  markRegenerationTakeover(timestamp)
  update({ status: 'regenerating', error: null, updatedAt: now, regenerationStartedAt: now })
  return regenerate(load, request, {
    entryTimestamp: timestamp,
    keep: (text) => update({ text, ...origin, status: 'completed', updatedAt: Date.now() }),
    giveUp: (error) => update(changesAfter(error, status)),
  })
}

/** A completed entry stays completed when its regeneration is cancelled or finds no speech. */
function changesAfter(error: string, statusBefore: HistoryEntry['status']): Partial<HistoryEntry> {
  if (error !== REGENERATION_CANCELLED && error !== NO_SPEECH_DETECTED) return { status: 'failed', error }
  const updatedAt = Date.now()
  if (statusBefore === 'completed') return { status: 'completed', error: null, updatedAt }
  return error === REGENERATION_CANCELLED
    ? { status: 'cancelled', error: CANCELLED_ERROR, updatedAt }
    : { status: 'failed', error, updatedAt }
}

const addCompletedEntry = (entry: Omit<HistoryEntry, 'timestamp' | 'status'>) =>
  addTranscriptionToHistory({ ...entry, timestamp: Date.now(), status: 'completed' })

interface Outcome {
  /** The entry that shows the run, and through which it can be cancelled. */
  entryTimestamp?: number
  keep: (text: string) => unknown
  giveUp?: (error: string) => unknown
}

/** Transcribes and pastes one recording. Never rejects: the result contains the error. */
async function regenerate(
  load: () => Promise<Blob>,
  { timestamp, isFromPage = false, ...wishes }: RegenerationOptions & { timestamp?: number },
  { entryTimestamp, keep, giveUp }: Outcome,
): Promise<RegenerationResult> {
  const { signal, end } = beginCancellableRegeneration(entryTimestamp)
  // Read before the first await, so that a mode change cannot upload a recording meant to stay on the device.
  const serviceMode = getProviderMode()
  const { desktopAPI } = window
  let pasteLimit: PasteLimit | undefined
  const isOlder = !isLatestRecording(timestamp)
  desktopAPI.sendTranscriptionStatus('transcribing', { recordingMode: 'transcription', isOlder })
  try {
    const recording = await untilAborted(load(), signal)
    pasteLimit = startPasteLimit(recording, serviceMode, () => desktopAPI.sendTranscriptionStatus('delayed'))
    const text = await transcribeAgain(recording, wishes, serviceMode, signal)
    signal.throwIfAborted()
    keep(text)
    if (!(isFromPage && document.hasFocus())) {
      if (pasteLimit.allowsPaste()) desktopAPI.insertText(`${text} `)
      else desktopAPI.sendTranscriptionStatus('late-text')
    }
    desktopAPI.sendTranscriptionStatus('completed')
    return { success: true, text }
  } catch (thrown) {
    const error = failureReason(thrown)
    if (isRegenerationCancelled(thrown)) console.log('transcriptRegenerator: regeneration cancelled')
    else console.error('transcriptRegenerator: regeneration failed', thrown)
    giveUp?.(error)
    if (error !== REGENERATION_CANCELLED) {
      desktopAPI.sendTranscriptionStatus(
        ...failureReport(thrown, entryTimestamp ?? null, !isLatestRecording(timestamp)),
      )
    }
    if (error === REGENERATION_CANCELLED || error === NO_SPEECH_DETECTED)
      desktopAPI.sendTranscriptionStatus('completed')
    return { success: false, error }
  } finally {
    pasteLimit?.end()
    end()
  }
}
