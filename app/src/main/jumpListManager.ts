/** Tasks that a later start of the application hands to the running one on its command line ("--jump-task=restart-application"). */
import { restartApplication } from './appRestart'
import { sendToWindow } from './messaging/channels'
import { setMicrophoneHiddenState } from './microphoneVisibilityController'
import { whenPageLoaded } from './utils/windows'
import { getWindow } from './windowManager'

export const JUMP_TASK_SWITCH = 'jump-task'

export const JumpTaskActions = {
  RESET_MICROPHONE_POSITION: 'reset-microphone-position',
  HIDE_FLOATING_BUTTON: 'hide-floating-button',
  SHOW_FLOATING_BUTTON: 'show-floating-button',
  RESTART_APPLICATION: 'restart-application',
} as const

const pendingActions: string[] = []
let windowsExist = false

/** The task on a command line: "--jump-task=ACTION", or ACTION as the argument after "--jump-task". */
export function extractJumpListAction(commandLine: readonly string[] = []): string | null {
  const args = commandLine.filter(Boolean)
  for (const [i, argument] of args.entries()) {
    if (argument.startsWith(`--${JUMP_TASK_SWITCH}=`)) return argument.slice(JUMP_TASK_SWITCH.length + 3)
    if (argument === `--${JUMP_TASK_SWITCH}` && args[i + 1]) return args[i + 1] ?? null
  }
  return null
}

export const isJumpListAction = (action: string): boolean => Object.values<string>(JumpTaskActions).includes(action)

export function setWindowsInitialized(value: boolean): void {
  windowsExist = value
}

/** Runs the action once the windows exist. */
export function enqueueTaskAction(action: string): void {
  if (!action) return
  console.log(`Queued jump list task action: ${action}`)
  pendingActions.push(action)
  flushPendingTaskActions()
}

export function flushPendingTaskActions(): void {
  if (!windowsExist) return
  for (const action of pendingActions.splice(0)) handleTaskAction(action)
}

export function handleTaskAction(action: string): void {
  if (!action) return
  console.log(`Handling jump list task action: ${action}`)
  switch (action) {
    case JumpTaskActions.RESET_MICROPHONE_POSITION:
      resetMicrophonePosition()
      break
    case JumpTaskActions.HIDE_FLOATING_BUTTON:
      console.log('Jump list: Hiding floating microphone.')
      setMicrophoneHiddenState(true)
      break
    case JumpTaskActions.SHOW_FLOATING_BUTTON:
      console.log('Jump list: Showing floating microphone.')
      setMicrophoneHiddenState(false)
      break
    case JumpTaskActions.RESTART_APPLICATION:
      console.log('Restarting application via jump list task.')
      void restartApplication()
      break
    default:
      console.warn(`Unknown jump list task action received: ${action}`)
  }
}

function resetMicrophonePosition(): void {
  const window = getWindow('microphone')
  if (!window) {
    console.warn('Unable to reset microphone position: microphone window is unavailable.')
    return
  }
  whenPageLoaded(window.webContents, () => {
    console.log('Dispatching reset-position to microphone window.')
    sendToWindow(window, 'reset-position')
  })
}
