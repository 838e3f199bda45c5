/**
 * On Windows, while a single wheel click toggles dictation, a helper process swallows wheel clicks and reports them. This module keeps
 * that process running. Where it cannot run, wheel clicks still toggle dictation, but also reach the window under the pointer.
 */
import { errorMessage } from '../../shared/errors'
import type { MiddleClickMode } from '../../shared/mainSettings'
import { type HelperEnd, type HelperProcess, powerShellCommand, startHelper } from './helperProcess'
import { buildHelperScript } from './middleClickHookScript'

/** The helper must report a press within this time of the ordinary hook seeing it. */
const HOOK_MISSED_PRESS_WINDOW_MS = 300
const RESTART_BASE_DELAY_MS = 1000
const RESTART_MAX_DELAY_MS = 30_000
const MAX_FAILED_STARTS = 3
const HEALTHY_RUN_MS = 60_000
/** The helper compiles its source at each start, which is slow on some machines. */
const READY_TIMEOUT_MS = 20_000

/** In double-click mode a single click must still reach the application. */
export function shouldSuppressMiddleClick(listener: {
  platform: NodeJS.Platform
  enabled: boolean
  mode: MiddleClickMode
}): boolean {
  return listener.platform === 'win32' && listener.enabled && listener.mode === 'single'
}

export function createMiddleClickSuppressor(onPress: () => void, command = powerShellCommand(buildHelperScript())) {
  let isWanted = false
  let helper: HelperProcess | undefined
  let isReady = false
  let startedAt = 0
  let failedStarts = 0
  let lastPressAt = Number.NEGATIVE_INFINITY
  let restartTimer: NodeJS.Timeout | undefined
  let readyTimer: NodeJS.Timeout | undefined
  let missedPressTimer: NodeJS.Timeout | undefined

  function launch(): void {
    startedAt = performance.now()
    try {
      helper = startHelper(command, { onLine, onErrorOutput, onEnd: (end) => onStopped(describe(end)) })
    } catch (error) {
      console.warn('Could not start the middle click suppression helper; falling back to uiohook.', error)
      onStopped(`spawn failed: ${errorMessage(error)}`)
      return
    }
    console.info(`Starting middle click suppression helper (pid ${helper.pid ?? 'unknown'}).`)
    readyTimer = setTimeout(() => {
      console.warn(`Middle click suppression helper not ready after ${READY_TIMEOUT_MS} ms; stopping it.`)
      helper?.kill()
    }, READY_TIMEOUT_MS)
  }

  function onLine(line: string): void {
    const message = parseHelperLine(line)
    if (message?.type === 'ready') {
      isReady = true
      clearTimeout(readyTimer)
      console.info('Middle click suppression active (wheel click is swallowed while single-click dictation is on).')
    } else if (message?.type === 'error') {
      console.warn(`Middle click suppression helper failed to install its hook: ${message.detail}`)
    } else if (message) {
      lastPressAt = performance.now()
      clearTimeout(missedPressTimer)
      missedPressTimer = undefined
      // An injected press also arrives through the ordinary hook.
      if (message.type === 'down') onPress()
    }
  }

  function onStopped(detail: string): void {
    const wasHealthy = isReady && performance.now() - startedAt >= HEALTHY_RUN_MS
    const wasReady = isReady
    forgetHelper()
    failedStarts = wasHealthy ? 1 : failedStarts + 1
    const stopped = `Middle click suppression helper stopped (${detail})`
    if (failedStarts >= MAX_FAILED_STARTS && !wasReady) {
      console.warn(
        `${stopped}; giving up after ${failedStarts} attempts. Only uiohook is left: wheel clicks also reach the window under the cursor.`,
      )
      return
    }
    const delay = restartDelayMs(failedStarts)
    console.warn(`${stopped}; falling back to uiohook and restarting in ${delay} ms.`)
    restartTimer = setTimeout(launch, delay)
  }

  function forgetHelper(): void {
    helper = undefined
    isReady = false
    for (const timer of [restartTimer, readyTimer, missedPressTimer]) clearTimeout(timer)
    missedPressTimer = undefined
  }

  return {
    /** Does nothing if already started, even after giving up. */
    start(): void {
      if (isWanted) return
      isWanted = true
      failedStarts = 0
      launch()
    },
    stop(): void {
      if (!isWanted) return
      isWanted = false
      if (helper) console.info('Middle click suppression stopped.')
      helper?.dismiss()
      forgetHelper()
    },
    /** Whether wheel clicks are being swallowed. */
    isActive: () => isReady,
    /**
     * Called when the ordinary hook saw a press that should have been swallowed. Windows silently removes slow hooks,
     * so the helper is restarted unless it reports the press too.
     */
    notePassivePress(): void {
      if (!isReady || missedPressTimer || performance.now() - lastPressAt <= HOOK_MISSED_PRESS_WINDOW_MS) return
      missedPressTimer = setTimeout(() => {
        console.warn('Middle click suppression hook missed a wheel click (removed by Windows?); restarting the helper.')
        failedStarts = 0
        helper?.kill()
      }, HOOK_MISSED_PRESS_WINDOW_MS)
    },
  }
}

type HelperMessage = { type: 'ready' | 'down' | 'passed' } | { type: 'error'; detail: string }

function parseHelperLine(line: string): HelperMessage | undefined {
  if (line === 'ready' || line === 'down' || line === 'passed') return { type: line }
  if (line.startsWith('error')) return { type: 'error', detail: line.slice('error'.length).trim() }
}

const restartDelayMs = (failedStarts: number): number =>
  Math.min(RESTART_MAX_DELAY_MS, RESTART_BASE_DELAY_MS * 2 ** Math.max(0, failedStarts - 1))

const describe = (end: HelperEnd): string => {
  if ('error' in end) return `error: ${end.error.message}`
  return `exit code ${end.code}${end.signal ? `, signal ${end.signal}` : ''}`
}

function onErrorOutput(text: string): void {
  // PowerShell writes serialised progress records to standard error.
  if (!text || text.startsWith('#< CLIXML') || text.startsWith('<Objs')) return
  console.warn(`Middle click suppression helper: ${text.slice(0, 500)}`)
}
