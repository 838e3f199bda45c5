import { powerMonitor } from 'electron'
import { sendToWindows } from '../messaging/channels'

/** The microphone and live connections do not survive system sleep, so the windows that use them are notified. */
export function relayPowerEvents(): void {
  const relay = (event: 'suspend' | 'resume') => sendToWindows(['main', 'microphone'], 'system-power-event', event)
  powerMonitor.on('suspend', () => relay('suspend'))
  powerMonitor.on('resume', () => relay('resume'))
}
