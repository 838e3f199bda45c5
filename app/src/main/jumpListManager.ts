/**
 * The tasks on the Windows taskbar button. Each launches a second instance, which passes its command line
 * ("--jump-task=restart-application") to the running one.
 */
import path from 'node:path'
import { app, type Task } from 'electron'
import { restartApplication } from './appRestart'
import { sendToWindow } from './messaging/channels'
import {
  getMicrophoneHiddenState,
  onMicrophoneHiddenStateChange,
  setMicrophoneHiddenState,
} from './microphoneVisibilityController'
import { systemText } from './utils/systemTexts'
import { whenPageLoaded } from './utils/windows'
import { getWindow } from './windowManager'

/**
 * The name is kept without its dashes, because building and parsing a command line both add them.
 */
const JUMP_TASK_SWITCH = 'jump-task'

/**
 * Windows keeps these values in the command lines of the tasks, so after a rename an older task
 * would be unknown until the list is refreshed.
 */
export const JumpTaskActions = {
  RESET_MICROPHONE_POSITION: 'reset-microphone-position',
  HIDE_FLOATING_BUTTON: 'hide-floating-button',
  SHOW_FLOATING_BUTTON: 'show-floating-button',
  RESTART_APPLICATION: 'restart-application',
} as const

/**
 * Each value is the key of a title; adding "Hint" gives the key of its description, as in
 * 'restart' and 'restartHint'.
 */
const TASK_TEXTS = {
  [JumpTaskActions.RESET_MICROPHONE_POSITION]: 'resetButton',
  [JumpTaskActions.HIDE_FLOATING_BUTTON]: 'hideButton',
  [JumpTaskActions.SHOW_FLOATING_BUTTON]: 'showButton',
  [JumpTaskActions.RESTART_APPLICATION]: 'restart',
} as const

/**
 * Actions wait here in order of arrival until the windows exist.
 */
const pendingActions: string[] = []
let windowsExist = false

export function setupWindowsJumpList(): void {
  // Hiding or showing the button swaps the task that is offered, so the list must be rebuilt. The
  // direct call below supplies the first list, before any change.
  onMicrophoneHiddenStateChange(refreshJumpListTasks)
  refreshJumpListTasks()
}

/** Call it when the texts or the button's visibility have changed. */
export function refreshJumpListTasks(): void {
  if (process.platform !== 'win32') return
  try {
    // A refusal is returned as false rather than thrown; throwing here gives both kinds of failure
    // the same warning.
    if (!app.setUserTasks(buildUserTasks())) throw new Error('Windows refused them')
  } catch (error) {
    console.warn('Failed to refresh Windows jump list tasks:', error)
  }
}

export function buildUserTasks(): Task[] {
  const { RESET_MICROPHONE_POSITION, SHOW_FLOATING_BUTTON, HIDE_FLOATING_BUTTON, RESTART_APPLICATION } = JumpTaskActions
  // Only the task that would change the current state is offered.
  const visibility = getMicrophoneHiddenState() ? SHOW_FLOATING_BUTTON : HIDE_FLOATING_BUTTON
  // Windows cannot read an icon inside the application's archive.
  const assets = path.join(app.isPackaged ? process.resourcesPath : app.getAppPath(), 'assets')
  // In an unpackaged run, the runtime needs the application's folder as an argument.
  const folder = app.isPackaged ? [] : [quote(app.getAppPath().trim())]
  return [RESET_MICROPHONE_POSITION, visibility, RESTART_APPLICATION].map((action) => ({
    title: systemText(TASK_TEXTS[action]),
    description: systemText(`${TASK_TEXTS[action]}Hint`),
    program: process.execPath,
    arguments: [...folder, `--${JUMP_TASK_SWITCH}=${action}`].join(' '),
    iconPath: path.join(assets, 'system_tray_logo-256-NEWSCALE.ico'),
    iconIndex: 0,
  }))
}

/**
 * An argument without whitespace stays as it is. "/My Sources/app" is wrapped in quotes, since it
 * would otherwise be split in two, and quotes inside such an argument are doubled.
 */
const quote = (argument: string) => (/\s/.test(argument) ? `"${argument.replaceAll('"', '""')}"` : argument)

/** The task on a command line: "--jump-task=ACTION", or ACTION as the argument after "--jump-task". */
export function extractJumpListAction(commandLine: readonly string[] = []): string | null {
  // Empty arguments are removed first, so that one between the switch and its action does not hide
  // the action.
  const args = commandLine.filter(Boolean)
  for (const [i, argument] of args.entries()) {
    // The 3 covers the two dashes and the equals sign: 9 + 3 = 12 characters are cut from
    // "--jump-task=restart-application", leaving "restart-application". With nothing after the
    // sign the result is an empty string, which `enqueueTaskAction` ignores.
    if (argument.startsWith(`--${JUMP_TASK_SWITCH}=`)) return argument.slice(JUMP_TASK_SWITCH.length + 3)
    // The next argument is taken whatever it says; `isJumpListAction` can tell whether it is a
    // known action.
    if (argument === `--${JUMP_TASK_SWITCH}` && args[i + 1]) return args[i + 1] ?? null
  }
  return null
}

export const isJumpListAction = (action: string): boolean => Object.values<string>(JumpTaskActions).includes(action)

export function setWindowsInitialized(value: boolean): void {
  // This only records the state. Actions already queued wait for `flushPendingTaskActions` or for
  // the next `enqueueTaskAction`.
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
  // `splice(0)` empties the queue before the first action runs, so a flush started by an action
  // cannot run the same ones again.
  for (const action of pendingActions.splice(0)) handleTaskAction(action)
}

function handleTaskAction(action: string): void {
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
      // The restart is not awaited, so the remaining queued actions still run.
      void restartApplication()
      break
    default:
      // The queue accepts any text that is not empty, so an unknown action ends here without
      // effect.
      console.warn(`Unknown jump list task action received: ${action}`)
  }
}

function resetMicrophonePosition(): void {
  const window = getWindow('microphone')
  if (!window) {
    console.warn('Unable to reset microphone position: microphone window is unavailable.')
    return
  }
  // A message sent before the page has loaded would find no listener there, so the reset waits.
  whenPageLoaded(window.webContents, () => {
    console.log('Dispatching reset-position to microphone window.')
    sendToWindow(window, 'reset-position')
  })
}
