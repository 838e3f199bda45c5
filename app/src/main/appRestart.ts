import { app } from 'electron'
import { restoreBeforeExit } from './lifecycle/restoreBeforeExit'
import { normalizeAuthDeepLinkInput, redactSignInTokens } from './signIn/signInLinkFormat'

/** Tells the new process that it follows another one, so that it does not restart again at once. */
export const RELAUNCH_MARKER = '--vudedir-relaunch'

let isRestarting = false

export const isRestartInProgress = (): boolean => isRestarting

/** Ends this process at once, without the events of quitting, and starts the application anew. */
export async function restartApplication(extraArguments: string[] = []): Promise<void> {
  if (isRestarting) {
    console.warn('restartApplication: Restart already in progress, ignoring subsequent request.')
    return
  }
  isRestarting = true
  await restoreBeforeExit()
  try {
    const args = restartArguments(process.argv.slice(1), extraArguments)
    console.log('restartApplication: Relaunching Vudedir with args:', args.map(redactSignInTokens))
    app.relaunch({ args })
    app.exit(0)
  } catch (error) {
    isRestarting = false
    console.error('restartApplication: Failed to restart application:', error)
  }
}

/** The arguments for the new process: tasks and sign-in links of the old one were dealt with and must not run again. */
export function restartArguments(current: readonly string[], extra: readonly string[] = []): string[] {
  const kept = current
    .filter(Boolean)
    .filter((argument, i, all) => argument !== '--jump-task' && all[i - 1] !== '--jump-task')
    .filter((argument) => !argument.startsWith('--jump-task=') && argument !== RELAUNCH_MARKER)
    .filter((argument) => !normalizeAuthDeepLinkInput(argument))
  return [...new Set([...kept, ...extra, RELAUNCH_MARKER])]
}
