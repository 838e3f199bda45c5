import i18next from 'i18next'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { formatMinutes } from './formatMinutes'
import { setupUiTranslations } from './uiLanguage'
import { uiTranslations } from './uiTranslations'

beforeEach(() => {
  openTestPage()
  vi.stubGlobal('navigator', { language: 'en-GB' })
  vi.stubGlobal('document', { documentElement: {} })
  setupUiTranslations(uiTranslations)
})
afterEach(() => vi.unstubAllGlobals())

// Rounding comes before the split into hours: 59.5 becomes 60, so it reads "1h 0m" and not "60m".
it.each([
  [0, '—'],
  [Number.NaN, '—'],
  [0.4, '0m'],
  [59.5, '1h 0m'],
  [125, '2h 5m'],
])('writes %d minutes as %s', (minutes, text) => {
  expect(formatMinutes(minutes)).toBe(text)
})

it('abbreviates hours and minutes as the language does', async () => {
  await i18next.changeLanguage('de')
  expect(formatMinutes(125)).toBe('2 h 5 min')
})
