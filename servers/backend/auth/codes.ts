import { randomInt } from 'node:crypto'

// Supabase allows 6 to 10 digits, and gives many projects 8.
const digits = 8
const lifetime = 60 * 60 * 1000
const mostWrongGuesses = 10
const guessesCountFor = 15 * 60 * 1000

export type Codes = ReturnType<typeof createCodes>

/** The one-time codes that would be e-mailed: one per address, valid for one sign-in within an hour. */
export function createCodes(announce: (email: string, code: string) => void) {
  const pending = new Map<string, { code: string; expires: number }>()
  // Counted per address, because an attacker can request a new code at any time.
  const wrongGuesses = new Map<string, number[]>()
  const recentWrongGuesses = (email: string) =>
    (wrongGuesses.get(email) ?? []).filter((time) => time > Date.now() - guessesCountFor)

  return {
    send(email: string) {
      const code = String(randomInt(10 ** digits)).padStart(digits, '0')
      pending.set(email, { code, expires: Date.now() + lifetime })
      announce(email, code)
    },
    /** The code that the user would receive. */
    read: (email: string) => pending.get(email)?.code,
    isLocked: (email: string) => recentWrongGuesses(email).length >= mostWrongGuesses,
    redeem(email: string, code: string) {
      const sent = pending.get(email)
      const isGood = sent?.code === code && sent.expires > Date.now()
      if (isGood) pending.delete(email)
      wrongGuesses.set(email, isGood ? [] : [...recentWrongGuesses(email), Date.now()])
      return isGood
    },
  }
}
