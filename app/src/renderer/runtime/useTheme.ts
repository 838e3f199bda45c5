import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { getThemeChoice, saveThemeChoice, type ThemeMode } from '../../services/settings/appearanceSettings'

export interface Theme {
  themeMode: ThemeMode
  toggleTheme: () => void
}

/** The user's choice for this device; before there is one, the system's. */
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
      // It holds until the window is closed.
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
