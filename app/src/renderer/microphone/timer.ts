/** One moment to wait for: starting it anew forgets the earlier one. */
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
