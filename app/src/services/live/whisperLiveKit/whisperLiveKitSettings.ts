/** The self-hosted speech server. */
import { liveSpeechAddresses } from '../../../shared/serviceAddresses'
import { deviceValue } from '../deviceValues'

const WHISPER_LIVE_KIT_TOKEN_STORAGE_KEY = 'vudedir_whisperlivekit_gateway_token'

export function getWhisperLiveKitEndpoint(): string {
  const chosen = deviceValue('vudedir_whisperlivekit_live_endpoint')
  return /^wss:\/\/.+\/asr(\?|$)/i.test(chosen) ? chosen : liveSpeechAddresses.selfHosted
}

/** A developer sets the token in the window storage. It moves from there to the credential store at its first use. */
export async function getWhisperLiveKitGatewayToken(): Promise<string> {
  const { getGatewayToken, saveGatewayToken } = window.vudedirSecureStorage
  const plain = deviceValue(WHISPER_LIVE_KIT_TOKEN_STORAGE_KEY)
  if (!plain) return getGatewayToken()
  try {
    await saveGatewayToken(plain)
    window.localStorage.removeItem(WHISPER_LIVE_KIT_TOKEN_STORAGE_KEY)
  } catch (error) {
    console.warn('[WLK-LIVE renderer] the gateway token could not be moved to the credential store', error)
  }
  return plain
}
