/** Rejects if the step exceeds the time limit. The step is not cancelled; a late result is ignored. */
export async function withLimit<Result>(label: string, milliseconds: number, step: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(`${label} timed out after ${milliseconds}ms`)), milliseconds)
  })
  return Promise.race([step, timeout]).finally(() => clearTimeout(timer))
}
