/** The managed cloud operations, re-exported from one module. */
export {
  createAssemblyAiStreamingToken,
  createAwsLiveSession,
  createDeepgramStreamingToken,
  createGeminiLiveSession,
  createGladiaLiveSession,
  createSonioxStreamingToken,
} from './cloudRunLiveSession'
export {
  cancelLiveTranscriptionUsage,
  flushPendingLiveUsageEvents,
  recordLiveTranscriptionUsage,
  startLiveTranscriptionUsage,
} from './cloudRunLiveUsage'
export {
  cleanupTranscriptWithSupabase,
  enhanceTextWithSupabase,
  processContextAskWithSupabase,
  processLiveTranslateWithSupabase,
  processPromptWithSupabase,
  processTranslateWithSupabase,
} from './cloudRunTextProcessing'
export { transcribeWithSupabase } from './cloudRunTranscription'
