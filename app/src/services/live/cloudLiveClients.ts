/** The live providers of Cloud mode. Production uses Soniox; a development build can choose any of them. */
import type { LiveProviderClient } from '../../shared/liveTranscription'
import { AssemblyAiRun } from './assemblyAi/assemblyAiRun'
import { AwsTranscribeRun } from './aws/awsTranscribeRun'
import { DeepgramRun } from './deepgram/deepgramRun'
import { GeminiTranscribeRun } from './gemini/geminiTranscribeRun'
import { GladiaRun } from './gladia/gladiaRun'
import { SonioxRun } from './soniox/sonioxRun'
import { WhisperLiveKitRun } from './whisperLiveKit/whisperLiveKitRun'

/**
 * Each call creates a new run, so no state passes from one recording to the next through this
 * table. `satisfies` checks every entry against `LiveProviderClient` but keeps the exact keys in
 * the type, so a lookup with an unknown provider name fails to compile.
 */
export const cloudLiveClients = {
  soniox: (options) => new SonioxRun(options),
  assemblyai: (options) => new AssemblyAiRun(options),
  deepgram: (options) => new DeepgramRun(options),
  gladia: (options) => new GladiaRun(options),
  whisperlivekit: (options) => new WhisperLiveKitRun(options),
  aws: (options) => new AwsTranscribeRun(options),
  gemini: (options) => new GeminiTranscribeRun(options),
} satisfies Record<string, LiveProviderClient>
