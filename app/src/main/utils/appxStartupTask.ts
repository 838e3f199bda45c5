/** Switches the start-up task of the Store package, which cannot have a login item. */
import { errorMessage } from '../../shared/errors'
import { loadWindowsRuntime, type RuntimeObject, type WindowsRuntime } from './windowsRuntime'

export const STARTUP_TASK_STATE = {
  DISABLED: 0,
  DISABLED_BY_USER: 1,
  ENABLED: 2,
  DISABLED_BY_POLICY: 3,
  ENABLED_BY_POLICY: 4,
} as const
const STATE_NAMES = ['Disabled', 'DisabledByUser', 'Enabled', 'DisabledByPolicy', 'EnabledByPolicy']

const CLASS_NAME = 'Windows.ApplicationModel.StartupTask'
/** IStartupTaskStatics and IStartupTask, with the places of their methods. */
const STATICS = { id: 'ee5b60bd-a148-41a7-b26e-e8b88a1e62f8', getAsync: 7 }
const TASK = { requestEnableAsync: 6, disable: 7, state: 8 }

export interface StartupTaskResult {
  ok: boolean
  state: number | null
  enabled: boolean
  /** Windows did not turn the task on: only its own settings can. */
  blocked: boolean
  error: string
}

interface Bridge {
  runtime: WindowsRuntime
  statics: RuntimeObject
}

let loading: Promise<Bridge | null> | undefined

export const isEnabledState = (state: number | null) =>
  state === STARTUP_TASK_STATE.ENABLED || state === STARTUP_TASK_STATE.ENABLED_BY_POLICY

export const isBlockedState = (state: number | null) =>
  state === STARTUP_TASK_STATE.DISABLED_BY_USER || state === STARTUP_TASK_STATE.DISABLED_BY_POLICY

export const describeState = (state: number | null) =>
  state === null ? 'unknown' : `${STATE_NAMES[state] ?? '?'}(${state})`

export const hasPackageIdentity = () =>
  process.platform === 'win32' && (process.windowsStore === true || process.execPath.includes('\\WindowsApps\\'))

/** Never throws. */
export async function setStartupTaskEnabled(taskId: string, requested: boolean): Promise<StartupTaskResult> {
  loading ??= loadBridge()
  const bridge = await loading
  if (!bridge) return failure('StartupTask bridge unavailable.')
  const { getObject, getInteger, finish, call } = bridge.runtime
  try {
    await withTask(bridge, taskId, async (task) => {
      if (requested) await finish(getObject(task, TASK.requestEnableAsync), getInteger)
      else call(task, TASK.disable)
    })
    const state = await withTask(bridge, taskId, (task) => getInteger(task, TASK.state))
    const enabled = isEnabledState(state)
    const blocked = requested && !enabled
    const outcome = { taskId, requested, state: describeState(state), nowEnabled: enabled, blocked }
    console.info('AppxStartupTask: toggle applied.', outcome)
    return { ok: true, state, enabled, blocked, error: '' }
  } catch (error) {
    console.error('AppxStartupTask: toggle failed.', { taskId, enabled: requested, message: errorMessage(error) })
    return failure(errorMessage(error))
  }
}

const failure = (error: string) => ({ ok: false, state: null, enabled: false, blocked: false, error })

async function withTask<Result>({ runtime, statics }: Bridge, taskId: string, use: (task: RuntimeObject) => Result) {
  const lookup = runtime.withString(taskId, (id) => runtime.getObject(statics, STATICS.getAsync, id))
  const task = await runtime.finish(lookup, runtime.getObject)
  if (!task) throw new Error(`The package has no start-up task "${taskId}".`)
  try {
    return await use(task)
  } finally {
    runtime.release(task)
  }
}

async function loadBridge(): Promise<Bridge | null> {
  if (!hasPackageIdentity()) {
    console.info('AppxStartupTask: no package identity, StartupTask API unavailable.')
    return null
  }
  try {
    const runtime = await loadWindowsRuntime()
    try {
      runtime.initialize()
    } catch (error) {
      // Usual: the main thread is in another apartment already, and the class works there too.
      console.info('AppxStartupTask: roInitialize returned', errorMessage(error))
    }
    return { runtime, statics: runtime.getStatics(CLASS_NAME, STATICS.id) }
  } catch (error) {
    console.error('AppxStartupTask: failed to load WinRT bridge.', error)
    return null
  }
}
