import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { getThemeChoice, saveThemeChoice, type ThemeMode } from '../../services/settings/appearanceSettings'

export interface Theme {
  themeMode: ThemeMode
  toggleTheme: () => void
}

/** The theme chosen on this device, or the system's theme until the user chooses one. */
export function useTheme(): Theme {
  const system = useSyncExternalStore(followSystem, () => (prefersDark().matches ? 'dark' : 'light'))
  const [chosen, choose] = useState(getThemeChoice)
  const themeMode = chosen ?? system

  useLayoutEffect(() => {
    document.documentElement.dataset.theme = themeMode
  }, [themeMode])

  function toggleTheme() {
    const next = themeMode === 'dark' ? 'light' : 'dark'
    choose(next)
    try {
      saveThemeChoice(next)
    } catch {
      // The choice still applies until the window closes.
    }
  }
  return { themeMode, toggleTheme }
}

const prefersDark = () => window.matchMedia('(prefers-color-scheme: dark)')

function followSystem(onChange: () => void) {
  const query = prefersDark()
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}
