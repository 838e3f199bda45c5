import type { Page } from 'playwright-core'

/** A `prepare` that fakes the operating system that the page detects. */
export const poseAs = (platform: 'MacIntel' | 'Win32' | 'Linux x86_64') => (page: Page) =>
  page.addInitScript((value) => Object.defineProperty(navigator, 'platform', { value }), platform)
