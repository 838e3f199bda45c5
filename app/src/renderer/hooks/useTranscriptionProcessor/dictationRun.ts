import type {
  cleanupTranscriptWithSupabase,
  processLiveTranslateWithSupabase,
} from '../../../services/cloud/supabaseCloud'
import type { transcribeAudio } from '../../../services/whisperClient'
import type { LiveProviderId, LiveResult } from '../../../shared/liveTranscription'
import type { ProcessingSnapshot } from '../../../shared/processingSnapshot'
import type { ProviderMode } from '../../../shared/providerMode'
import type { RecordingMode } from '../../../shared/recordingState'
import type { TranscriptionStatusReport } from '../../../shared/transcriptionStatus'
import type { TranscriptionHistory } from './historyCheckpoint'
import type { PasteTurn } from './pasteTurns'

/** A recording after its stop, with all that the way to its text needs of it. */
export interface StoppedRecording {
  runId: string
  mode: RecordingMode
  /** Transcribed it while it ran. */
  liveProvider: LiveProviderId | null
  /** The service mode and the account in which it was spoken. */
  serviceMode: ProviderMode
  storageNamespace: string
  snapshot: ProcessingSnapshot
  /** What a spoken question is about. */
  selectedText?: string
  /** None when the recorder failed: then only the live run can know what was said. */
  audioBlob: Blob | null
}

/** What the main window tells of the newest dictation. */
export interface DictationProgress {
  isTranscribing: boolean
  /** One line for the user. */
  shortcutInfo: string
}

/** The modules that turn sound into text and keep it. */
export interface TranscriptionServices {
  awaitLiveTranscriptionResult: (run: { runId: string }) => Promise<LiveResult>
  transcribeAudio: typeof transcribeAudio
  analyzeAudioContent: (audioBlob: Blob) => Promise<{ hasSpeech: boolean; durationSeconds: number }>
  translateText: typeof processLiveTranslateWithSupabase
  cleanUpText: typeof cleanupTranscriptWithSupabase
  history: TranscriptionHistory
  logAnalyticsEvent: (name: string, properties: Record<string, unknown>, options?: { eventCategory: string }) => unknown
}

/** One recording on its way to the caret. */
export interface DictationRun extends TranscriptionServices {
  recording: StoppedRecording
  /** The key of its entry in the history. */
  entryTimestamp: number
  /** Aborted when the user cancels the dictation. */
  signal: AbortSignal
  pasteTurn: PasteTurn
  /** Both do nothing once a newer recording has begun: then the windows show that one. */
  show: (progress: Partial<DictationProgress>) => void
  sendStatus: (...report: TranscriptionStatusReport) => void
  showApiKeyDialog: () => void
}
