import { audioDucking } from '../audio/audioDucking'
import { createStreamingTokens, getAssemblyAiKey, TOKEN_LIFETIME_S } from '../audio/streamingToken'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { answer } from '../messaging/channels'
import { reportFailure } from '../messaging/outcomes'
import { addKeyToNextSonioxHandshake } from '../security/sonioxHandshake'
import { getWindow } from '../windowManager'

export function setupAudioHandlers(): void {
  void audioDucking.load()
  // A page that crashes during a recording cannot restore the volume itself.
  getWindow('main')?.webContents.on('render-process-gone', () => void audioDucking.restore())
  answer('set-audio-ducking', (_event, isDucked) =>
    reportFailure('Failed to set audio ducking', async () => {
      await audioDucking.setDucked(Boolean(isDucked))
      return { success: true }
    }),
  )

  const getStreamingToken = createStreamingTokens(isLocalNetworkLockEnabled)
  // Prefetch, so that the first live run does not have to wait for a token.
  void getStreamingToken()
  answer('assemblyai:create-streaming-token', async () => {
    const token = await getStreamingToken()
    if (token) return { success: true, token, expiresInSeconds: TOKEN_LIFETIME_S }
    return { success: false, error: getAssemblyAiKey() ? 'ASSEMBLYAI_TOKEN_FAILED' : 'ASSEMBLYAI_API_KEY_MISSING' }
  })
  answer('soniox:add-key-to-next-handshake', (_event, key) => addKeyToNextSonioxHandshake(String(key)))
}
