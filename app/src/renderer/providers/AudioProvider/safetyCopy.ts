/** Keeps a running dictation's audio on disk, so that it survives a crash of this page or of the computer. */
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import { createTurns } from '../../../utils/inTurn'
import type { AudioRecorder } from '../../audio/audioRecorder'
import type { TranscriptionHistory } from '../../hooks/useTranscriptionProcessor/historyCheckpoint'
import { keepCancelledRecording } from './cancelledRecording'
import type { Recording } from './recording'

/** Returns nothing for a question to Ask: its selected text must not be stored unencrypted. */
export function startSafetyCopy({ mode, runId, storageNamespace, providerMode }: Recording, recorder: AudioRecorder) {
  if (mode === 'prompt') return undefined
  const { audio } = window.desktopAPI
  const { inTurn } = createTurns()
  /** Silence is not worth keeping, so nothing is written before the first speech. */
  let unwritten: Blob[] = []
  let isWritten = false
  let isOver = false

  return {
    add: (piece: Blob) =>
      inTurn(async () => {
        unwritten.push(piece)
        if (recorder.isSilentRecording()) return
        const content = await new Blob(unwritten).arrayBuffer()
        unwritten = []
        if (isOver) return
        isWritten = true
        audio.addUnfinished({ runId, storageNamespace, providerMode }, content)
      }),
    /** The recording is over. The copy is needed until its clip has been stored. */
    end(stored: Promise<unknown>) {
      isOver = true
      if (isWritten) void stored.finally(() => audio.removeUnfinished(runId))
    },
  }
}

/**
 * Moves the recording that a crash interrupted into the history, like a cancelled one. Returns its entry's timestamp if that is the
 * current account's.
 */
export async function recoverSafetyCopy(history: TranscriptionHistory): Promise<number | undefined> {
  const unfinished = await window.desktopAPI.audio.readUnfinished()
  if (!unfinished) return undefined
  const { audio, origin } = unfinished
  const clip = new Blob([audio], { type: 'audio/webm' })
  const timestamp = await keepCancelledRecording(clip, { ...origin, mode: 'transcription', selectedText: '' }, history)
  window.desktopAPI.audio.removeUnfinished(origin.runId)
  return origin.storageNamespace === getStorageNamespace() ? timestamp : undefined
}
