/** Tells views that a stored setting may have changed, whichever module or window wrote it. */
import { on } from '../windowEvents'

const listeners = new Set<() => void>()
let isAnnouncing = false

/** Deferred to a microtask: some getters repair what they read, and a view must not be updated while another one renders. */
export function announceSettingsChange(): void {
  if (isAnnouncing) return
  isAnnouncing = true
  queueMicrotask(() => {
    isAnnouncing = false
    for (const listener of listeners) listener()
  })
}

/** The listener re-reads what it shows. Returns a function that stops listening. */
export function onSettingsChange(listener: () => void): () => void {
  const notify = () => listener()
  listeners.add(notify)
  const stopListening = on(['storage-namespace-changed', 'provider-mode-changed', 'settings-changed'], notify)
  window.addEventListener('storage', notify)
  return () => {
    listeners.delete(notify)
    stopListening()
    window.removeEventListener('storage', notify)
  }
}

/** Calls the listener whenever `read` returns something new. Lists and records are compared by content. */
export function subscribeToSetting<Value>(read: () => Value, listener: (value: Value) => void): () => void {
  let known = JSON.stringify(read())
  return onSettingsChange(() => {
    const value = read()
    const text = JSON.stringify(value)
    if (text === known) return
    known = text
    listener(value)
  })
}
