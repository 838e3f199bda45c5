import { app } from 'electron'
import { enqueueTaskAction, extractJumpListAction, isJumpListAction, JumpTaskActions } from '../jumpListManager'
import { inspectCommandLineForAuthUrl } from '../signIn/signInLinks'
import { bringToFront } from '../utils/windows'
import { getMainWindow } from '../windowManager'

/** A restart task that is clicked twice, or that reaches the new process late, must not restart it again. */
const RESTART_ACTION_COOLDOWN_MS = 4000

/** Handles a second launch: processes its sign-in link and jump task, or shows the main window. */
export function setupSecondInstance(wasRelaunched: boolean): void {
  let cooldownEndsAt = wasRelaunched ? performance.now() + RESTART_ACTION_COOLDOWN_MS : 0

  app.on('second-instance', (_event, commandLine) => {
    inspectCommandLineForAuthUrl(commandLine)
    const action = extractJumpListAction(commandLine)
    if (action === JumpTaskActions.RESTART_APPLICATION) {
      if (performance.now() < cooldownEndsAt) {
        console.log('Ignoring restart jump task received during relaunch cooldown.')
        return
      }
      cooldownEndsAt = performance.now() + RESTART_ACTION_COOLDOWN_MS
    }
    if (action) enqueueTaskAction(action)
    if (!action || !isJumpListAction(action)) bringToFront(getMainWindow())
  })
}
