/**
 * The system's clipboard belongs to the user. Insertions and selection captures borrow it, one at a time from the snapshot to its
 * restore, so that nobody takes another's text for the user's own.
 */

import { createTurns } from '../../utils/inTurn'
import { wait } from '../../utils/wait'

/** How long an inserted text stays for a busy application to read it, and how long at least when somebody else waits. */
const RESTORE_DELAY_MS = 1200
const SHORTEST_RESTORE_DELAY_MS = 300

const { inTurn, isIdle } = createTurns()
let waitingInHurry = 0
let endReadingTime: (() => void) | undefined

/** Runs the job as soon as everybody before has given the clipboard back. */
export const borrowClipboard = inTurn

/** For somebody whom the user waits for: an inserted text that still lies there is taken away early. */
export function borrowClipboardSoon<Result>(job: () => Promise<Result>): Promise<Result> {
  waitingInHurry++
  endReadingTime?.()
  return inTurn(() => {
    waitingInHurry--
    return job()
  })
}

/** Done when the user has the clipboard back. Answers nothing when nobody has borrowed it. */
export const returnClipboard = (): Promise<void> | undefined =>
  isIdle() ? undefined : borrowClipboardSoon(async () => {})

/** Gives the application in front the time to read the clipboard after Paste. */
export async function waitUntilRead(): Promise<void> {
  await wait(SHORTEST_RESTORE_DELAY_MS)
  if (waitingInHurry) return
  await new Promise<void>((resolve) => {
    endReadingTime = resolve
    setTimeout(resolve, RESTORE_DELAY_MS - SHORTEST_RESTORE_DELAY_MS)
  })
}
