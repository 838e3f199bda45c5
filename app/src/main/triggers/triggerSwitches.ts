/** The gestures that start and stop recordings in addition to the hotkeys. Each has a switch in the settings. */
import { isMacPromptChordHotkey } from '../../shared/hotkeys'
import type { MainSettingKey } from '../../shared/mainSettings'
import type { TriggerSource } from '../../shared/recordingState'
import { reportRefusedTrigger, toggleIsRecording } from '../appState'
import { emitMainAnalyticsEvent } from '../diagnostics/mainAnalytics'
import { type ListenerOptions, startDoubleTapListener, stopDoubleTapListener } from '../doubleTapHandler'
import { isDictationUnderWay } from '../lifecycle/dictationActivity'
import { sendToWindows } from '../messaging/channels'
import { settingsStore } from '../settingsStore'
import { isAccessibilityTrusted } from '../utils/accessibilityTrust'
import { keepMenuClosed } from '../utils/keyboardShortcuts'
import { loadKeyHook } from './keyHook'
import { armMicrophonePrewarm, notePrewarmConsumedByDoubleTap } from './microphonePrewarm'
import { getOnboardingActive } from './onboarding'
import { triggerPromptRecording } from './promptTrigger'
import { readStoredHotkey } from './storedHotkeys'

export const TRIGGER_SWITCHES: readonly MainSettingKey[] = [
  'enableDoubleTapDictation',
  'enableDoubleTapContextAction',
  'enableMiddleClickDictation',
  'middleClickDictationMode',
]

/** Restarts the listener with the currently enabled gestures. */
export function restartTriggerListener(): void {
  const hook = loadKeyHook()
  if (!hook) {
    reportListenerFailure('module-unavailable')
    return
  }
  try {
    const options = readSwitches()
    stopDoubleTapListener({ keepSuppression: true })
    if (!isAccessibilityTrusted()) {
      console.log('Double tap listener deferred until macOS Accessibility is granted.')
    } else if (Object.values(options).some((option) => typeof option === 'function')) {
      if (!startDoubleTapListener(hook, options)) reportListenerFailure('listener-start-failed')
    } else {
      stopDoubleTapListener()
    }
  } catch (error) {
    console.error('Failed to update double tap listener state.', error)
    stopDoubleTapListener()
  }
}

function readSwitches(): ListenerOptions {
  const { platform } = process
  const hasPromptChord = platform === 'darwin' && isMacPromptChordHotkey(readStoredHotkey('promptHotkey'))
  const hasContextDoubleTap = platform === 'win32' && settingsStore.get('enableDoubleTapContextAction')
  keepSingleClickForEarlierUsers()
  return {
    ...(settingsStore.get('enableDoubleTapDictation') && {
      onDoubleTap: () => toggleDictation('double_tap', 'double tap', notePrewarmConsumedByDoubleTap),
      onFirstTap: armMicrophonePrewarm,
      onHoldCancel: cancelRecording,
    }),
    ...(hasPromptChord && {
      onPromptChord: () =>
        void triggerPromptRecording({ acceleratorLabel: 'Control+Option', releaseModifiers: ['control', 'alt'] }),
    }),
    ...(hasContextDoubleTap && {
      onContextDoubleTap: () => void triggerPromptRecording({ acceleratorLabel: 'Ctrl double-tap' }),
    }),
    ...(settingsStore.get('enableMiddleClickDictation') && {
      onMiddleClick: () => toggleDictation('middle_click', 'middle click'),
    }),
    middleClickMode: settingsStore.get('middleClickDictationMode'),
  }
}

function toggleDictation(triggerSource: TriggerSource, gesture: string, prepare?: () => void): void {
  if (getOnboardingActive()) {
    reportRefusedTrigger(triggerSource, 'transcription', 'onboarding-active')
    return
  }
  console.log(`Triggering dictation via ${gesture}`)
  prepare?.()
  toggleIsRecording({ triggerSource })
}

function cancelRecording(): void {
  if (getOnboardingActive()) return
  console.log('Triggering cancel via hold')
  if (isDictationUnderWay()) keepMenuClosed()
  sendToWindows(['main', 'microphone'], 'cancel-recording', { source: 'hold-cancel' })
}

/** Users who enabled middle click while a single click was the default keep that behaviour. */
function keepSingleClickForEarlierUsers(): void {
  if (settingsStore.get('middleClickDictationModeDefaultMigrated')) return
  try {
    if (settingsStore.get('enableMiddleClickDictation') && !settingsStore.has('middleClickDictationMode')) {
      settingsStore.set('middleClickDictationMode', 'single')
    }
    settingsStore.set('middleClickDictationModeDefaultMigrated', true)
  } catch (error) {
    console.warn('The middle click mode could not be stored:', error)
  }
}

function reportListenerFailure(reason: string): void {
  emitMainAnalyticsEvent('double_tap_listener_failed', { reason, platform: process.platform })
}
