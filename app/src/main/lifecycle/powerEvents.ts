import { powerMonitor } from 'electron'
import { sendToWindows } from '../messaging/channels'

/** Microphone and live connections do not survive the computer's sleep; the windows that use them learn of it. */
export function relayPowerEvents(): void {
  const relay = (event: 'suspend' | 'resume') => sendToWindows(['main', 'microphone'], 'system-power-event', event)
  powerMonitor.on('suspend', () => relay('suspend'))
  powerMonitor.on('resume', () => relay('resume'))
}
