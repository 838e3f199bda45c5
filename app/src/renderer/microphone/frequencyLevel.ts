/** The microphone's input level. All meters in a window share one subscription. */
type Listener = (level: number) => void

let level = 0
let unsubscribe: (() => void) | undefined
const listeners = new Set<Listener>()

function publishFrequencyLevel(value: unknown): void {
  const next = Number.isFinite(value) ? Number(value) : 0
  if (next === level) return
  level = next
  for (const listener of listeners) listener(level)
}

/** Calls the listener with the last level at once. Returns a function that unsubscribes. */
export function subscribeFrequencyLevel(listener: Listener): () => void {
  listeners.add(listener)
  unsubscribe ??= window.desktopAPI.onFrequencyData(publishFrequencyLevel)
  listener(level)
  return () => {
    listeners.delete(listener)
    if (listeners.size) return
    unsubscribe?.()
    unsubscribe = undefined
  }
}
