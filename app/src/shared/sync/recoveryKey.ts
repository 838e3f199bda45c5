/** The key that the user writes down: 80 random bits as four groups of Crockford's base32, such as "P4NV-81QT-2ZBW-6RKD". */
import { randomBytes } from '@noble/hashes/utils.js'

const RECOVERY_KEY_BYTES = 10
const RECOVERY_KEY_CHARS = 16

const ALPHABET = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'

/** Reads values of `from` bits as values of `to` bits, most significant bit first. A key divides evenly both ways. */
function regroupBits(values: number[], from: number, to: number): number[] {
  const bits = values.map((value) => value.toString(2).padStart(from, '0')).join('')
  return Array.from({ length: bits.length / to }, (_, index) =>
    Number.parseInt(bits.slice(index * to, (index + 1) * to), 2),
  )
}

function formatRecoveryKey(bytes: Uint8Array): string {
  const characters = regroupBits([...bytes], 8, 5).map((digit) => ALPHABET[digit])
  return characters.join('').replace(/.{4}(?=.)/g, '$&-')
}

export const generateRecoveryKey = (): string => formatRecoveryKey(randomBytes(RECOVERY_KEY_BYTES))

/** Forgives case, spaces, dashes and letters that look like digits. Null for what cannot be a key. */
export function parseRecoveryKey(typed: unknown): Uint8Array | null {
  if (typeof typed !== 'string') return null
  const characters = typed.toUpperCase().replace(/[\s-]/g, '').replaceAll('O', '0').replace(/[IL]/g, '1')
  const digits = [...characters].map((character) => ALPHABET.indexOf(character))
  if (digits.length !== RECOVERY_KEY_CHARS || digits.includes(-1)) return null
  return Uint8Array.from(regroupBits(digits, 5, 8))
}

export function normalizeRecoveryKey(typed: unknown): string | null {
  const bytes = parseRecoveryKey(typed)
  return bytes && formatRecoveryKey(bytes)
}
