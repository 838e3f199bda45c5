/** The main process as the floating button's modules see it in tests. */
import { vi } from 'vitest'
import { setupUiTranslations } from '../src/renderer/i18n/uiLanguage'
import { openTestPage } from './testPages'

type Listener = (...args: unknown[]) => void

/** Opens a page in English. `answers` are those of the requests; what the page tells is kept in `told`. */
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
  setupUiTranslations()
  return {
    page,
    told,
    answers,
    /** A message of the main process, by the name of its subscription. */
    send(name: string, ...args: unknown[]) {
      for (const listener of listeners.get(name) ?? []) listener(...args)
    },
  }
}
