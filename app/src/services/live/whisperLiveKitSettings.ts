/** The self-hosted speech server. */
import { liveSpeechAddresses } from '../../shared/serviceAddresses'
import { deviceValue } from './deviceValues'

export function getWhisperLiveKitEndpoint(): string {
  const chosen = deviceValue('vudedir_whisperlivekit_live_endpoint')
  return /^wss:\/\/.+\/asr(\?|$)/i.test(chosen) ? chosen : liveSpeechAddresses.selfHosted
}

export const getWhisperLiveKitGatewayToken = () => deviceValue('vudedir_whisperlivekit_gateway_token')
