/** Transcribing a file or an old recording is background work: it pauses while somebody waits for a dictation or an answer. */
let pauses = 0
let waiting: (() => void)[] = []

/** Returns the function that ends the pause. Calling it again does nothing. */
export function pauseBackgroundWork(): () => void {
  let isOver = false
  pauses++
  return () => {
    if (isOver) return
    isOver = true
    pauses--
    if (pauses > 0) return
    for (const resume of waiting) resume()
    waiting = []
  }
}

/** Background work awaits this between its steps. */
export async function backgroundTurn(): Promise<void> {
  while (pauses > 0) await new Promise<void>((resolve) => waiting.push(resolve))
}
