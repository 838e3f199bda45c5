/** Waits for a step that may take too long. What was begun goes on; its late answer is dropped. */
export async function withLimit<Result>(label: string, milliseconds: number, step: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(`${label} timed out after ${milliseconds}ms`)), milliseconds)
  })
  return Promise.race([step, timeout]).finally(() => clearTimeout(timer))
}
