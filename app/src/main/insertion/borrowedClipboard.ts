/**
 * Serialises use of the clipboard. Insertions and selection captures hold it one at a time, from snapshot to restore,
 * so that none mistakes another's text for the user's own content.
 */

import { createTurns } from '../../utils/inTurn'
import { wait } from '../../utils/wait'

/**
 * How long inserted text stays on the clipboard for a busy application to read, and the minimum when a job is waiting.
 */
const RESTORE_DELAY_MS = 1200
const SHORTEST_RESTORE_DELAY_MS = 300

const { inTurn, isIdle } = createTurns()
let waitingInHurry = 0
let endReadingTime: (() => void) | undefined

/** Runs the job once all earlier jobs have restored the clipboard. */
export const borrowClipboard = inTurn

/** For jobs that the user is waiting for: shortens the time that previously inserted text stays on the clipboard. */
export function borrowClipboardSoon<Result>(job: () => Promise<Result>): Promise<Result> {
  waitingInHurry++
  endReadingTime?.()
  return inTurn(() => {
    waitingInHurry--
    return job()
  })
}

/** Resolves once the user's clipboard is restored. Returns undefined when it is not in use. */
export const returnClipboard = (): Promise<void> | undefined =>
  isIdle() ? undefined : borrowClipboardSoon(async () => {})

/** Gives the foreground application time to read the clipboard after Paste. */
export async function waitUntilRead(): Promise<void> {
  await wait(SHORTEST_RESTORE_DELAY_MS)
  if (waitingInHurry) return
  await new Promise<void>((resolve) => {
    endReadingTime = resolve
    setTimeout(resolve, RESTORE_DELAY_MS - SHORTEST_RESTORE_DELAY_MS)
  })
}
