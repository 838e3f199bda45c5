import { app } from 'electron'
import { keepSpeech } from './lifecycle/keepSpeech'
import { restoreBeforeExit } from './lifecycle/restoreBeforeExit'
import { normalizeAuthDeepLinkInput, redactSignInTokens } from './signIn/signInLinkFormat'

/** Marks the new process as a relaunch, so that it does not restart again immediately. */
export const RELAUNCH_MARKER = '--vudedir-relaunch'

let isRestarting = false

export const isRestartInProgress = (): boolean => isRestarting

/** Exits immediately, without the quit events, and relaunches the application. */
export async function restartApplication(extraArguments: string[] = []): Promise<void> {
  if (isRestarting) {
    console.warn('restartApplication: Restart already in progress, ignoring subsequent request.')
    return
  }
  isRestarting = true
  await keepSpeech()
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

/** Arguments for the new process. Jump tasks and sign-in links were already handled and must not run again. */
export function restartArguments(current: readonly string[], extra: readonly string[] = []): string[] {
  const kept = current
    .filter(Boolean)
    .filter((argument, i, all) => argument !== '--jump-task' && all[i - 1] !== '--jump-task')
    .filter((argument) => !argument.startsWith('--jump-task=') && argument !== RELAUNCH_MARKER)
    .filter((argument) => !normalizeAuthDeepLinkInput(argument))
  return [...new Set([...kept, ...extra, RELAUNCH_MARKER])]
}
