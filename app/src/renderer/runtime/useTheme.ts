import { useLayoutEffect, useState, useSyncExternalStore } from 'react'

const STORAGE_KEY = 'vudedir_theme'

export interface Theme {
  themeMode: 'light' | 'dark'
  toggleTheme: () => void
}

/** The user's choice for this device; before there is one, the system's. */
export function useTheme(): Theme {
  const system = useSyncExternalStore(followSystem, () => (prefersDark().matches ? 'dark' : 'light'))
  const [chosen, choose] = useState(readChoice)
  const themeMode = chosen ?? system

  useLayoutEffect(() => {
    document.documentElement.dataset.theme = themeMode
  }, [themeMode])

  function toggleTheme() {
    const next = themeMode === 'dark' ? 'light' : 'dark'
    choose(next)
    try {
      window.localStorage.setItem(STORAGE_KEY, next)
    } catch {
      // It holds until the window is closed.
    }
  }
  return { themeMode, toggleTheme }
}

function readChoice(): Theme['themeMode'] | undefined {
  try {
    const saved = window.localStorage.getItem(STORAGE_KEY)
    return saved === 'light' || saved === 'dark' ? saved : undefined
  } catch {
    return undefined
  }
}

const prefersDark = () => window.matchMedia('(prefers-color-scheme: dark)')

function followSystem(onChange: () => void) {
  const query = prefersDark()
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}
