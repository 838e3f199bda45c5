import { setTimeout as wait } from 'node:timers/promises'

/** Asks again and again until there is an answer, which it returns. What never comes fails with its description. */
export async function until<Answer>(
  description: string,
  ask: () => Answer | Promise<Answer>,
  withinMs = 20_000,
): Promise<NonNullable<Answer>> {
  const end = Date.now() + withinMs
  while (Date.now() < end) {
    const answer = await ask()
    if (answer) return answer
    await wait(20)
  }
  throw new Error(`Waited ${withinMs / 1000} seconds in vain for ${description}.`)
}
