/** The Windows Runtime calls that switch a start-up task. Only the start-up task's worker may load this. */
import { loadWindowsRuntime, type RuntimeObject } from './windowsRuntime'

const CLASS_NAME = 'Windows.ApplicationModel.StartupTask'
/** IStartupTaskStatics and IStartupTask, with the indexes of their methods. */
const STATICS = { id: 'ee5b60bd-a148-41a7-b26e-e8b88a1e62f8', getAsync: 7 }
const TASK = { requestEnableAsync: 6, disable: 7, state: 8 }

/** Returns the task's state afterwards: Windows can refuse to enable it. */
export async function switchStartupTask(taskId: string, enabled: boolean): Promise<number> {
  const { getStatics, getObject, getInteger, call, finish, withString, release } = await loadWindowsRuntime()
  const statics = getStatics(CLASS_NAME, STATICS.id)

  async function withTask<Result>(use: (task: RuntimeObject) => Result) {
    const lookup = withString(taskId, (id) => getObject(statics, STATICS.getAsync, id))
    const task = await finish(lookup, getObject)
    if (!task) throw new Error(`The package has no start-up task "${taskId}".`)
    try {
      return await use(task)
    } finally {
      release(task)
    }
  }

  await withTask(async (task) => {
    if (enabled) await finish(getObject(task, TASK.requestEnableAsync), getInteger)
    else call(task, TASK.disable)
  })
  return withTask((task) => getInteger(task, TASK.state))
}
