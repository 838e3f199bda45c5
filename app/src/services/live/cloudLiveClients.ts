/** The live providers of Cloud mode. Production uses Soniox; a development build can choose any of them. */

import { createError } from '../../shared/errors'
import { createLiveClient, type KeptRun } from '../../shared/liveClient'
import type { LiveSessionOptions } from '../../shared/liveTranscription'
import { AssemblyAiRun } from './assemblyAi/assemblyAiRun'
import { AwsTranscribeRun } from './aws/awsTranscribeRun'
import { DeepgramRun } from './deepgram/deepgramRun'
import { GeminiTranscribeRun } from './gemini/geminiTranscribeRun'
import { GladiaRun } from './gladia/gladiaRun'
import { SonioxRun } from './soniox/sonioxRun'
import { WhisperLiveKitRun } from './whisperLiveKit/whisperLiveKitRun'

const clientOf = (Run: new (options: LiveSessionOptions) => KeptRun, codePrefix: string, session: string) =>
  createLiveClient(
    (options) => new Run(options),
    () => createError(`${codePrefix}-not-started`, `${session} was not started.`),
  )

export const cloudLiveClients = {
  soniox: clientOf(SonioxRun, 'soniox-live', 'Soniox live session'),
  assemblyai: clientOf(AssemblyAiRun, 'assemblyai-live', 'AssemblyAI live transcription session'),
  deepgram: clientOf(DeepgramRun, 'deepgram-live', 'Deepgram live session'),
  gladia: clientOf(GladiaRun, 'gladia-live', 'Gladia live session'),
  whisperlivekit: clientOf(WhisperLiveKitRun, 'wlk-live', 'WhisperLiveKit live session'),
  aws: clientOf(AwsTranscribeRun, 'aws-live', 'Amazon Transcribe live session'),
  gemini: clientOf(GeminiTranscribeRun, 'gemini-live', 'Gemini Transcribe live session'),
}
