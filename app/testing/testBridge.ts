/** A fake main process for tests of the floating button's modules. */
import { vi } from 'vitest'
import { buttonTranslations } from '../src/renderer/i18n/buttonTranslations'
import { setupUiTranslations } from '../src/renderer/i18n/uiLanguage'
import { openTestPage } from './testPages'

type Listener = (...args: unknown[]) => void

/**
 * Opens a page in English. `answers` holds the replies to its requests; the messages it sends are recorded in `told`.
 */
export function openButtonPage(answers: Record<string, unknown> = {}) {
  const listeners = new Map<string, Listener[]>()
  const told: unknown[][] = []
  const desktopAPI = new Proxy(answers, {
    get: (_, name: string) => {
      if (name.startsWith('on')) {
        return (listener: Listener) => void listeners.set(name, [...(listeners.get(name) ?? []), listener])
      }
      return (...args: unknown[]) => {
        if (name.startsWith('get')) return Promise.resolve(answers[name])
        told.push([name, ...args])
      }
    },
  })
  const page = openTestPage({ desktopAPI })
  vi.stubGlobal('navigator', { language: 'en-GB' })
  vi.stubGlobal('document', { documentElement: {} })
  setupUiTranslations(buttonTranslations)
  return {
    page,
    told,
    answers,
    /** Delivers a message from the main process, by the name of its subscription. */
    send(name: string, ...args: unknown[]) {
      for (const listener of listeners.get(name) ?? []) listener(...args)
    },
  }
}
