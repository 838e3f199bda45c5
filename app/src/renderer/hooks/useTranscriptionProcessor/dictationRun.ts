import type {
  cleanupTranscriptWithSupabase,
  processLiveTranslateWithSupabase,
} from '../../../services/cloud/supabaseCloud'
import type { PasteLimit } from '../../../services/recordingLimits'
import type { transcribeAudio } from '../../../services/whisperClient'
import type { LiveProviderId, LiveResult } from '../../../shared/liveTranscription'
import type { ProcessingSnapshot } from '../../../shared/processingSnapshot'
import type { ProviderMode } from '../../../shared/providerMode'
import type { RecordingMode } from '../../../shared/recordingState'
import type { TranscriptionStatusReport } from '../../../shared/transcriptionStatus'
import type { TranscriptionHistory } from './historyCheckpoint'
import type { PasteTurn } from './pasteTurns'

/** A stopped recording, with everything needed to process it. */
export interface StoppedRecording {
  runId: string
  mode: RecordingMode
  /** The provider that transcribed it during the recording. */
  liveProvider: LiveProviderId | null
  /** The service mode and account at the start of the recording. */
  serviceMode: ProviderMode
  storageNamespace: string
  snapshot: ProcessingSnapshot
  /** The selection that a spoken question refers to. */
  selectedText?: string
  /** Null if the recorder failed. Only the live run can then provide the text. */
  audioBlob: Blob | null
  /** Called once the recording and its entry are on disk. */
  onStored?: () => void
}

/** The services that transcribe and store a dictation. */
export interface TranscriptionServices {
  awaitLiveTranscriptionResult: (run: { runId: string }) => Promise<LiveResult>
  transcribeAudio: typeof transcribeAudio
  analyzeAudioContent: (audioBlob: Blob) => Promise<{ hasSpeech: boolean; durationSeconds: number }>
  translateText: typeof processLiveTranslateWithSupabase
  cleanUpText: typeof cleanupTranscriptWithSupabase
  history: TranscriptionHistory
  logAnalyticsEvent: (name: string, properties: Record<string, unknown>, options?: { eventCategory: string }) => unknown
}

/** The processing of one recording. */
export interface DictationRun extends TranscriptionServices {
  recording: StoppedRecording
  /** The key of its history entry. */
  entryTimestamp: number
  /** Aborted when the user cancels the dictation or the account changes. */
  signal: AbortSignal
  pasteTurn: PasteTurn
  /** Once it has passed, the text is kept in the history instead of pasted. */
  pasteLimit: PasteLimit
  /**
   * From here on there is nothing to cancel. Like `sendStatus`, this does nothing once a newer recording has started, because
   * the windows then show that one.
   */
  endTranscribing: () => void
  sendStatus: (...report: TranscriptionStatusReport) => void
  showApiKeyDialog: () => void
}
