import { getStorageNamespace } from '../../../services/settings'
import { createStore } from '../../../utils/store'

export const AUTOSAVE_DELAY_MS = 450

/**
 * Collects changed fields and saves them together after the last change. It holds nothing but those fields, so it cannot undo
 * what was chosen elsewhere, and it never saves them into another account.
 */
export function createAutosave<Changes extends object>(save: (changes: Partial<Changes>) => Promise<unknown>) {
  const store = createStore<{ unsaved: Partial<Changes> }>({ unsaved: {} })
  let waiting: { namespace: string; changes: Partial<Changes> } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function discard(): void {
    clearTimeout(timer)
    waiting = undefined
    store.set({ unsaved: {} })
  }

  async function flush(): Promise<void> {
    clearTimeout(timer)
    if (!waiting) return
    if (waiting.namespace !== getStorageNamespace()) return discard()
    const { changes } = waiting
    waiting = undefined
    try {
      await save(changes)
    } finally {
      // A field that was changed again meanwhile stays unsaved.
      const rest = Object.entries(store.get().unsaved).filter(
        ([name, value]) => changes[name as keyof Changes] !== value || name in (waiting?.changes ?? {}),
      )
      store.set({ unsaved: Object.fromEntries(rest) as Partial<Changes> })
    }
  }

  return {
    subscribe: store.subscribe,
    /** The fields that wait or are being saved. */
    getUnsaved: () => store.get().unsaved,

    change(changes: Partial<Changes>): void {
      const namespace = getStorageNamespace()
      if (waiting && waiting.namespace !== namespace) discard()
      waiting = { namespace, changes: { ...waiting?.changes, ...changes } }
      store.set({ unsaved: { ...store.get().unsaved, ...changes } })
      clearTimeout(timer)
      timer = setTimeout(flush, AUTOSAVE_DELAY_MS)
    },

    flush,
    discard,
  }
}
