import { withLimit } from '../../../utils/withLimit'

/** After this time nobody waits any longer for a text that is stuck. */
const LONGEST_WAIT_MS = 15_000

export type PasteTurn = ReturnType<ReturnType<typeof createPasteTurns>['take']>

/** Lets dictations paste in the order in which they were spoken, however long each text takes. */
export function createPasteTurns() {
  /** The turns that last, each with the way to end it. */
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
