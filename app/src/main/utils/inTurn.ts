/** Answers a function that runs jobs one after the other, in the order in which they came; a failed one stops none. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(job: () => Promise<Result>): Promise<Result> => {
    const result = last.then(job)
    last = result.catch(() => {})
    return result
  }
}
