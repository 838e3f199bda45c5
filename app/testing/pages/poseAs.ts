import type { Page } from 'playwright-core'

/** A `prepare` that makes the page take the computer for another system. */
export const poseAs = (platform: 'MacIntel' | 'Win32') => (page: Page) =>
  page.addInitScript((value) => Object.defineProperty(navigator, 'platform', { value }), platform)
