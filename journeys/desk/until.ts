import { setTimeout as wait } from 'node:timers/promises'

/** Polls until there is a result, and returns it. An exception counts as no result yet. */
export async function until<Answer>(
  description: string,
  ask: () => Answer | Promise<Answer>,
  withinMs = 30_000,
): Promise<NonNullable<Answer>> {
  let cause: unknown
  for (const end = Date.now() + withinMs; Date.now() < end; await wait(20)) {
    try {
      const answer = await ask()
      if (answer) return answer
    } catch (error) {
      cause = error
    }
  }
  throw new Error(`Timed out after ${withinMs / 1000} seconds waiting for ${description}.`, { cause })
}
