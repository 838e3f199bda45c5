/** The channels of Ask in Local mode. */
import { addRecordingStateListener } from '../appState'
import * as controller from '../localLlm/localActionsController'
import { answer, listen } from '../messaging/channels'

/**
 * Also subscribes the controller to the recording state, so it learns of recordings without a
 * page's message.
 */
export function setupLocalActionsHandlers(): void {
  addRecordingStateListener(controller.followLocalRecording)
  answer('local-actions:get-state', controller.getLocalActionsState)
  answer('local-actions:run', (_event, request) => controller.runLocalAction(request))
  answer('local-actions:voice-result', (_event, result) => controller.receiveLocalVoice(result))
  // An answer is named by its session and its turn together; the page sends no text to insert.
  answer('local-actions:insert', (_event, sessionId, turnId) => controller.insertLocalAnswer(sessionId, turnId))
  answer('local-actions:reopen', (_event, conversation) => controller.reopenLocalActions(conversation))
  // This and the next two channels are one-way: the page gets no result back and does not wait for
  // one.
  listen('local-actions:set-context', (_event, sessionId, isOn) => controller.setLocalActionsContext(sessionId, isOn))
  listen('local-actions:toggle-voice', controller.toggleLocalVoice)
  listen('local-actions:cancel', controller.cancelLocalAction)
}
