import { withLimit } from '../../../utils/withLimit'

/** How long a dictation waits for an earlier one that is stuck. */
const LONGEST_WAIT_MS = 15_000

export type PasteTurn = ReturnType<ReturnType<typeof createPasteTurns>['take']>

/** Makes dictations paste in the order they were spoken, however long each takes to process. */
export function createPasteTurns() {
  /** The unfinished turns, each with its release function. */
  const turns = new Map<Promise<void>, () => void>()
  return {
    take() {
      const earlier = [...turns]
      let settle = () => {}
      const turn = new Promise<void>((resolve) => {
        settle = resolve
      })
      const release = () => {
        turns.delete(turn)
        settle()
      }
      turns.set(turn, release)

      const earlierTurns = Promise.all(earlier.map(([other]) => other))
      const giveUp = () => {
        for (const [, releaseOther] of earlier) releaseOther()
      }
      return { release, wait: () => withLimit('An earlier dictation', LONGEST_WAIT_MS, earlierTurns).catch(giveUp) }
    },
  }
}
