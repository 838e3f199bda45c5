/*
 * Holds expiry times in memory. Redeeming removes the key even if it has expired, so a second
 * attempt fails.
 */
import { randomUUID } from 'node:crypto'

/** Temporary keys, each valid for one session. */
export function createKeys() {
  const expiryByKey = new Map<string, number>()
  return {
    issue(secondsToLive: number, key: string = randomUUID()) {
      expiryByKey.set(key, Date.now() + secondsToLive * 1000)
      return key
    },
    redeem(key: string) {
      // An unknown key gets expiry 0, which is long past.
      const expiry = expiryByKey.get(key) ?? 0
      expiryByKey.delete(key)
      return expiry > Date.now()
    },
  }
}
