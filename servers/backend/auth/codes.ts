import { randomInt } from 'node:crypto'

const lifetime = 60 * 60 * 1000

export type Codes = ReturnType<typeof createCodes>

/** The one-time codes that would be mailed. Each address has one, good for one sign-in within an hour. */
export function createCodes(announce: (email: string, code: string) => void) {
  const pending = new Map<string, { code: string; expires: number }>()

  return {
    send(email: string) {
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      pending.set(email, { code, expires: Date.now() + lifetime })
      announce(email, code)
    },
    /** What an inbox would show. */
    read: (email: string) => pending.get(email)?.code,
    redeem(email: string, code: string) {
      const sent = pending.get(email)
      const isGood = sent?.code === code && sent.expires > Date.now()
      if (isGood) pending.delete(email)
      return isGood
    },
  }
}
