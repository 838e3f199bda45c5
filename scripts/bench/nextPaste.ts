import type { Page } from 'playwright-core'

const PASTE_TIMEOUT_SECONDS = 60

/** The page takes the time itself, because polling would add to the measurement. */
export const timeOfNextPaste = (page: Page) =>
  page.evaluate(
    (seconds) =>
      new Promise<number>((resolve, reject) => {
        addEventListener('input', () => resolve(Date.now()), { once: true })
        setTimeout(() => reject(new Error(`No text was pasted within ${seconds} seconds.`)), seconds * 1000)
      }),
    PASTE_TIMEOUT_SECONDS,
  )
