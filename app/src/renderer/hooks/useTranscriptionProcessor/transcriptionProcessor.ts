/** Turns stopped recordings into pasted text. Several can be processed at once; they are pasted in the order they were spoken. */

import { startPasteLimit } from '../../../services/recordingLimits'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import { on } from '../../../services/windowEvents'
import type { DictationRun, StoppedRecording, TranscriptionServices } from './dictationRun'
import { createPasteTurns } from './pasteTurns'
import { processDictation } from './processDictation'
import { processLocalQuestion } from './processLocalQuestion'
import { processPrompt } from './processPrompt'

interface MainWindow {
  endTranscribing: () => void
  showApiKeyDialog: () => void
}

interface ActiveRun {
  run: DictationRun
  cancellation: AbortController
}

export type TranscriptionProcessor = ReturnType<typeof createTranscriptionProcessor>

export function createTranscriptionProcessor(services: TranscriptionServices, mainWindow: MainWindow) {
  const pasteTurns = createPasteTurns()
  /** The runs in progress, by run id. */
  const active = new Map<string, ActiveRun>()
  let newestRunId: string | undefined

  return {
    /** Called when a recording starts. Earlier runs continue, but no longer report their progress. */
    expectRecording(runId: string) {
      newestRunId = runId
    },

    async process(recording: StoppedRecording) {
      const { runId } = recording
      const isNewest = () => runId === newestRunId
      const cancellation = new AbortController()
      const pasteTurn = pasteTurns.take()
      const run: DictationRun = {
        ...services,
        recording,
        entryTimestamp: Date.now(),
        signal: cancellation.signal,
        pasteTurn,
        pasteLimit: startPasteLimit(recording.audioBlob, recording.serviceMode, () => {
          pasteTurn.release()
          run.sendStatus('delayed')
        }),
        showApiKeyDialog: mainWindow.showApiKeyDialog,
        endTranscribing: () => {
          if (isNewest()) mainWindow.endTranscribing()
        },
        sendStatus: (...report) => {
          if (isNewest()) window.desktopAPI.sendTranscriptionStatus(...report)
        },
      }
      active.set(runId, { run, cancellation })
      // One account's speech must not be uploaded, pasted or answered under the next one.
      const stopListening = on('storage-namespace-changed', () => {
        if (getStorageNamespace() !== recording.storageNamespace) interrupt({ run, cancellation })
      })
      try {
        if (recording.mode === 'transcription') await processDictation(run)
        else if (recording.serviceMode === 'local') await processLocalQuestion(run)
        else await processPrompt(run)
      } finally {
        stopListening()
        run.pasteLimit.end()
        pasteTurn.release()
        active.delete(runId)
        run.endTranscribing()
      }
    },

    /** The recording session cancelled the run, and sends the status itself. */
    cancel: (runId: string) => active.get(runId)?.cancellation.abort(),

    /** The user cancelled a dictation's entry in the history. */
    cancelEntry({ timestamp }: { timestamp: number }) {
      for (const activeRun of active.values()) {
        if (activeRun.run.entryTimestamp === timestamp) interrupt(activeRun)
      }
    },

    hasActiveTranscription: () => active.size > 0,
  }
}

/** Cancels a run and ends the floating button's processing state without a notice. */
function interrupt({ run, cancellation }: ActiveRun): void {
  cancellation.abort()
  run.endTranscribing()
  run.sendStatus('completed')
}
