/** Runs jobs one at a time, in the order they were added. A failed job does not stop later ones. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve()
  let open = 0
  return {
    inTurn<Result>(job: () => Promise<Result>): Promise<Result> {
      open++
      const result = last.then(job).finally(() => {
        open--
      })
      last = result.catch(() => {})
      return result
    },
    isIdle: () => open === 0,
  }
}
