/** The spoken question of Ask in Local mode. The main window records and transcribes it under the id given here. */
import { randomUUID } from 'node:crypto'
import { getIsRecording, getRecordingMode, setIsRecording, startPromptRecording } from '../appState'
import { sendToWindows } from '../messaging/channels'

/** Set from the start of the recording until its transcript has arrived. */
let voiceId: string | undefined

export const hasVoiceQuestion = (): boolean => voiceId !== undefined

export const isVoiceQuestionRecording = (): boolean =>
  hasVoiceQuestion() && getIsRecording() && getRecordingMode() === 'prompt'

/** Returns whether the recording started. */
export function startVoiceQuestion(): boolean {
  const localActionId = randomUUID()
  if (!startPromptRecording('', { triggerSource: 'local_actions', localActionId })) return false
  voiceId = localActionId
  return true
}

export function finishVoiceQuestion(triggerSource = 'local_actions'): void {
  setIsRecording(false, { mode: 'prompt', triggerSource })
}

/** Returns whether this is the pending question, and if so clears it. */
export function takeVoiceQuestion(id: unknown): boolean {
  if (!voiceId || id !== voiceId) return false
  voiceId = undefined
  return true
}

/** The id is cleared first, so that the stop and any late transcript are ignored. */
export function discardVoiceQuestion(): void {
  const localActionId = isVoiceQuestionRecording() ? voiceId : undefined
  voiceId = undefined
  if (!localActionId) return
  sendToWindows(['main'], 'cancel-recording', { source: 'local-actions', localActionId })
  finishVoiceQuestion('local_action_discard')
}
