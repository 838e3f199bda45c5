/**
 * Rounds before splitting, so 59.5 becomes `1m 00s`, not `60s`.
 */
export function formatFileDuration(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  return whole < 60 ? `${whole}s` : `${Math.floor(whole / 60)}m ${String(whole % 60).padStart(2, '0')}s`
}
