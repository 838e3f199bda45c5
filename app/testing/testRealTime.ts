/** Waits in real time, also in tests that drive the clock: other processes know no other time. */
const realTimeout = setTimeout

export const pause = (ms: number) => new Promise((resolve) => realTimeout(resolve, ms))

export async function until(condition: () => unknown): Promise<void> {
  while (!condition()) await pause(5)
}
