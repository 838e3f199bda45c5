/** A single time-out: starting it again cancels the previous one. */
export function createTimer() {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)
  return {
    start(milliseconds: number, action: () => void) {
      stop()
      timer = setTimeout(action, milliseconds)
    },
    stop,
  }
}
