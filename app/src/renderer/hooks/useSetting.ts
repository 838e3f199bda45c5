import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { onSettingsChange } from '../../services/settings/settingsChanges'
import { on } from '../../services/windowEvents'

/**
 * The current result of any getter that reads the window storage: `useSetting(getSoundVolume)`. It follows saves in this window
 * and in others, account switches and the service mode. A list or record keeps its identity until its content changes.
 * The update arrives a microtask after the save, so a text field keeps its draft in its own state.
 */
export function useSetting<Value>(read: () => Value): Value {
  const last = useRef<{ text: string | undefined; value: Value }>(undefined)
  return useSyncExternalStore(onSettingsChange, () => {
    const value = read()
    const text = JSON.stringify(value)
    if (!last.current || last.current.text !== text) last.current = { text, value }
    return last.current.value
  })
}

/** The same for the main process's store: `useMainSetting(getRecordHotkey)`. It is undefined until the value has loaded. */
export function useMainSetting<Value>(read: () => Promise<Value>): Value | undefined {
  const [value, setValue] = useState<Value>()

  useEffect(() => {
    let latest = 0
    async function refresh() {
      const request = ++latest
      try {
        const answer = await read()
        if (request === latest) setValue(answer)
      } catch (error) {
        console.warn('Failed to read a setting of the main process', error)
      }
    }
    void refresh()
    const subscriptions = [
      onSettingsChange(refresh),
      on('hotkeys-changed', refresh),
      window.desktopAPI.onHotkeyChanged(refresh),
    ]
    return () => {
      latest++
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [read])
  return value
}
