/** Waits in real time even under fake timers, which do not affect other processes. */
const realTimeout = setTimeout

export const pause = (ms: number) => new Promise((resolve) => realTimeout(resolve, ms))

export async function until(condition: () => unknown): Promise<void> {
  while (!condition()) await pause(5)
}

/** For `vi.waitFor` and `vi.waitUntil`, whose default of one second is too short on a busy machine. */
export const patiently = { timeout: 20_000 }
