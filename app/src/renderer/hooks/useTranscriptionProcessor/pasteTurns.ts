import { withLimit } from '../../../utils/withLimit'

/** After this time a text no longer waits for an earlier one. */
const LONGEST_WAIT_MS = 15_000

export type PasteTurn = ReturnType<ReturnType<typeof createPasteTurns>['take']>

/** Lets dictations paste in the order in which they were spoken, however long each text takes. */
export function createPasteTurns() {
  let allReleased = Promise.resolve()
  return {
    take() {
      const earlier = allReleased
      let release = () => {}
      const released = new Promise<void>((resolve) => {
        release = resolve
      })
      allReleased = earlier.then(() => released)
      return { release, wait: () => withLimit('An earlier dictation', LONGEST_WAIT_MS, earlier).catch(() => {}) }
    },
  }
}
