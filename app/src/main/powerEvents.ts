import { powerMonitor } from 'electron'
import { sendToWindow } from './ipc/channels'
import { getWindows } from './windowManager'

/** Microphone and live connections do not survive the computer's sleep; the windows that use them learn of it. */
export function relayPowerEvents(): void {
  const relay = (event: 'suspend' | 'resume') => {
    for (const window of getWindows(['main', 'microphone'])) sendToWindow(window, 'system-power-event', event)
  }
  powerMonitor.on('suspend', () => relay('suspend'))
  powerMonitor.on('resume', () => relay('resume'))
}
