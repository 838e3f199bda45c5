/** A short-lived process that switches the Store package's start-up task. */
import { connectToMainProcess } from '../workers/mainProcess'
import { switchStartupTask } from './startupTaskCalls'

export interface StartupTaskProtocol {
  requests: { switch: { fields: { taskId: string; enabled: boolean }; answer: { state: number } } }
  notices: never
  events: never
}

const main = connectToMainProcess<StartupTaskProtocol>()

main.onMessage(({ requestId, taskId, enabled }) => {
  void main.answer(requestId, async () => ({ state: await switchStartupTask(taskId, enabled) }))
})
