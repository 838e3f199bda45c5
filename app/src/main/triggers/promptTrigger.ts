import type { TriggerSource } from '../../shared/recordingState'
import { getIsRecording, reportRefusedTrigger, startPromptRecording } from '../appState'
import { openLocalActions } from '../localLlm/localActionsController'
import { captureSourceWindow } from '../localLlm/sourceWindow'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { returnFocusFromPromptWindows } from '../windowManager'
import { getOnboardingActive } from './onboarding'
import { captureSelectedText } from './selectionCapture'

/** The trigger source for each gesture label. Any other label is a hotkey. */
const GESTURE_SOURCES: Record<string, TriggerSource> = {
  'Control+Option': 'context_chord',
  'Ctrl double-tap': 'context_double_tap',
}

/** Starts a spoken question about the selection in the foreground application. The selection may be empty. */
export async function triggerPromptRecording(trigger: {
  acceleratorLabel: string
  releaseModifiers?: readonly string[]
}): Promise<void> {
  const { acceleratorLabel: label, releaseModifiers } = trigger
  if (getOnboardingActive()) {
    console.log(`Selected text action ${label} ignored - onboarding active`)
    reportRefusedTrigger('context_shortcut', 'prompt', 'onboarding-active')
    return
  }
  // Check before sending Copy: the user may be dictating into the foreground application.
  if (getIsRecording()) {
    console.log(`Selected text action ${label} ignored - recording already active`)
    return
  }
  console.log(`Selected text action ${label} triggered`)
  const isLocal = isLocalNetworkLockEnabled()
  // The answer goes to the window that is in front now, which must not be the prompt menu.
  await returnFocusFromPromptWindows()
  const sourceWindow = isLocal ? await captureSourceWindow() : null
  const selection = await captureSelectedText({ releaseModifiers })
  if (getIsRecording() || isLocal !== isLocalNetworkLockEnabled()) return
  console.log(`Selected text action: selection ${selection ? 'captured' : 'absent'}`)
  if (isLocal) return openLocalActions({ selection, sourceWindow, voice: true })
  const triggerSource = GESTURE_SOURCES[label] ?? 'context_shortcut'
  if (!startPromptRecording(selection, { triggerSource })) {
    console.warn('Selected text shortcut failed to start prompt mode.')
  }
}
