/** Runs jobs one after the other, in the order in which they come; a failed one stops none. */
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
