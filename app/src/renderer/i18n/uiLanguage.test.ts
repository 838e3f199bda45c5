/*
 * Checks how a window picks its first language, how the main window passes on a choice and how
 * other windows follow it. The tests share one fake bridge and the global i18next instance, so
 * each test opens a fresh page and clears the recorded calls first.
 */
import i18next from 'i18next'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { patiently } from '../../../testing/testRealTime'
import { chooseUiLanguage, detectUiLanguage, followSavedUiLanguage, setupUiTranslations } from './uiLanguage'
import { uiTranslations } from './uiTranslations'

const bridge = {
  setUiLanguage: vi.fn(async (_language: string) => true),
  sendSettingsUpdate: vi.fn(),
  getUiLanguage: vi.fn(async () => ''),
  onSettingsUpdate: vi.fn(),
}

/**
 * Must run before the language setup, which reads the system language and the saved choice from
 * these globals.
 */
function open(systemLanguage: string, saved?: string) {
  const page = openTestPage({ desktopAPI: bridge })
  vi.stubGlobal('navigator', { language: systemLanguage })
  vi.stubGlobal('document', { documentElement: {} })
  if (saved) page.localStorage.setItem('vudedir_ui_language', saved)
  return page
}

// Without this, calls[0] and the "not called" check below could see calls from an earlier test.
beforeEach(() => vi.clearAllMocks())
afterEach(() => vi.unstubAllGlobals())

// A saved choice counts only if it matches a supported code exactly: "FR" and "es" are ignored,
// and the system language decides.
it.each([
  ['de-CH', undefined, 'de'],
  ['fr-CA', undefined, 'fr'],
  ['pt-BR', undefined, 'en'],
  ['de-DE', 'fr', 'fr'],
  ['de-DE', 'FR', 'de'],
  ['fr-FR', 'es', 'fr'],
])('with the system language %s and the saved choice %s, starts in %s', (system, saved, expected) => {
  open(system, saved)
  expect(detectUiLanguage()).toBe(expected)
})

it('saves a choice in the main process before telling the other windows, and sends nothing if it is unchanged', async () => {
  const page = open('en-GB')
  setupUiTranslations(uiTranslations)
  await chooseUiLanguage('en')
  expect(bridge.setUiLanguage).not.toHaveBeenCalled()

  // These checks run at the moment of sending, which is what proves the order. If one fails, the
  // error rejects chooseUiLanguage and so fails the test.
  bridge.sendSettingsUpdate.mockImplementation(() => {
    expect(bridge.setUiLanguage).toHaveBeenCalledWith('de')
    expect(page.localStorage.getItem('vudedir_ui_language')).toBe('de')
  })
  await chooseUiLanguage('de')
  expect(bridge.sendSettingsUpdate).toHaveBeenCalledWith('uiLanguage', 'de')
  expect(i18next.t('sidebarFooter:settings')).toBe('Einstellungen')
})

it('follows the saved language and later choices in the other windows', async () => {
  open('en-GB')
  setupUiTranslations(uiTranslations)
  bridge.getUiLanguage.mockResolvedValue('fr')
  await followSavedUiLanguage()
  expect(i18next.language).toBe('fr')
  // Calls the registered listener by hand, as if another window had sent the change. The listener
  // returns no promise, so the test has to wait for the language.
  bridge.onSettingsUpdate.mock.calls[0]?.[0]({}, 'uiLanguage', 'de')
  await vi.waitFor(() => expect(i18next.language).toBe('de'), patiently)
})

it('writes large numbers in sentences as the language does', () => {
  open('de-DE')
  setupUiTranslations(uiTranslations)
  expect(i18next.t('history:controls.selectedCount', { count: 36_500 })).toBe('36.500 ausgewählt')
})
