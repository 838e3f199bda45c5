import { setTimeout as wait } from 'node:timers/promises'

/** Asks again and again until there is an answer, which it returns. What throws has no answer yet. */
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
  throw new Error(`Waited ${withinMs / 1000} seconds in vain for ${description}.`, { cause })
}
