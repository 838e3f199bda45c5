/**
 * A long-running helper process that handles one query at a time. It may be missing, slow, stuck or dead: a caller
 * always gets either a response within the time limit or null.
 */
import { type HelperCommand, type HelperProcess, startHelper } from '../utils/helperProcess'

export type HelperAnswer = Record<string, unknown>

export interface ResidentHelper {
  /** Starts the process unless it is running or the restart limits forbid it. */
  warm(): void
  /** Whether the process accepts queries. */
  isReady(): boolean
  request(timeoutMs: number): Promise<HelperAnswer | null>
  /** Stops the helper permanently. */
  dispose(): void
}

/** A query that takes longer than this is considered stuck. */
const STUCK_KILL_MS = 3000
const MAX_RESTARTS = 5

export function createResidentHelper(
  command: HelperCommand,
  onEvent: (event: string, details?: object) => void,
): ResidentHelper {
  let helper: HelperProcess | undefined
  let isReady = false
  /** The helper counts as busy from this time until it responds, even if the caller has timed out. */
  let askedAt: number | undefined
  let settle: ((answer: HelperAnswer | null) => void) | undefined
  let starts = 0
  let nextStartAt = 0
  let isDisposed = false

  function warm(): void {
    if (isDisposed || helper || performance.now() < nextStartAt || starts > MAX_RESTARTS) return
    try {
      helper = startHelper(command, {
        onLine: receive,
        onEnd(end) {
          if ('error' in end) onEvent('kill', { reason: 'error' })
          else onEvent('exit', { code: end.code })
          forget()
        },
      })
    } catch (error) {
      onEvent('spawn-failed', { error: (error as Error).name })
      return
    }
    starts++
    nextStartAt = performance.now() + Math.min(60_000, 1000 * 2 ** starts)
  }

  function receive(line: string): void {
    const answer = parseAnswer(line)
    if (answer?.ready === true) {
      isReady = true
      onEvent('ready')
    } else if (answer) {
      askedAt = undefined
      settle?.(answer)
    }
  }

  function kill(reason: string): void {
    if (!helper) return
    onEvent('kill', { reason })
    helper.dismiss()
    forget()
  }

  function forget(): void {
    helper = undefined
    isReady = false
    askedAt = undefined
    settle?.(null)
  }

  return {
    warm,
    isReady: () => isReady,
    async request(timeoutMs) {
      if (!helper) warm()
      if (!helper || !isReady) return null
      if (askedAt !== undefined) {
        if (performance.now() - askedAt > STUCK_KILL_MS) kill('stuck')
        return null
      }
      askedAt = performance.now()
      helper.write('q\n', () => kill('write-failed'))
      return new Promise((resolve) => {
        const timer = setTimeout(() => settle?.(null), timeoutMs)
        settle = (answer) => {
          clearTimeout(timer)
          settle = undefined
          resolve(answer)
        }
      })
    },
    dispose() {
      isDisposed = true
      kill('dispose')
    },
  }
}

function parseAnswer(line: string): HelperAnswer | undefined {
  try {
    const answer: unknown = JSON.parse(line)
    if (typeof answer === 'object' && answer !== null) return answer as HelperAnswer
  } catch {
    // Not a response; probably a warning from the program.
  }
}
