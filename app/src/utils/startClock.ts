/** Returns a clock in whole milliseconds since the epoch that does not jump when the system clock is set. It may stop during sleep. */
export function startClock(): () => number {
  const offset = Date.now() - performance.now()
  return () => Math.round(offset + performance.now())
}
