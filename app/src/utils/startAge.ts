/**
 * Returns a function for the age in milliseconds of something that expires. It includes the time that the computer was asleep, when
 * `performance.now` may stand still. After the clock was set back it stays right; after it was set forward, things expire early.
 */
export function startAge(bornAt = Date.now()): () => number {
  const steadyBirth = performance.now() - (Date.now() - bornAt)
  return () => Math.max(Date.now() - bornAt, performance.now() - steadyBirth)
}
