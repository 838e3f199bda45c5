/** Switches the start-up task of the Store package, which cannot have a login item. */
import { errorMessage } from '../../shared/errors'
import { createTurns } from '../../utils/inTurn'
import { withLimit } from '../../utils/withLimit'
import type { StartupTaskProtocol } from '../autoLaunch/startupTaskWorker'
import { startWorker } from '../workers/workerProcess'

export const STARTUP_TASK_STATE = {
  DISABLED: 0,
  DISABLED_BY_USER: 1,
  ENABLED: 2,
  DISABLED_BY_POLICY: 3,
  ENABLED_BY_POLICY: 4,
} as const
const STATE_NAMES = ['Disabled', 'DisabledByUser', 'Enabled', 'DisabledByPolicy', 'EnabledByPolicy']

const TIME_LIMIT_MS = 20_000

export interface StartupTaskResult {
  ok: boolean
  state: number | null
  enabled: boolean
  /** Windows did not turn the task on: only its own settings can. */
  blocked: boolean
  error: string
}

/** Two workers could finish in either order, and the last request must win. */
const switches = createTurns()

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
  if (!hasPackageIdentity()) {
    console.info('AppxStartupTask: no package identity, StartupTask API unavailable.')
    return failure('StartupTask bridge unavailable.')
  }
  try {
    const state = await switches.inTurn(() => switchInWorker(taskId, requested))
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

/**
 * A fault in a native call crashes its process, so the calls run in a worker. PowerShell would not do: Windows gives the
 * package's identity only to programs inside the package, and a worker is the application's own program.
 */
async function switchInWorker(taskId: string, enabled: boolean): Promise<number> {
  const worker = startWorker<StartupTaskProtocol>({
    script: 'startupTaskWorker',
    serviceName: 'Vudedir Startup Task',
    stoppedMessage: 'The start-up task worker stopped.',
    onCrash: (exitCode) => console.error('AppxStartupTask: the worker exited unexpectedly.', { exitCode }),
  })
  try {
    const { state } = await withLimit('The start-up task', TIME_LIMIT_MS, worker.request('switch', { taskId, enabled }))
    return state
  } finally {
    void worker.stop()
  }
}
