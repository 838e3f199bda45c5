import { HashRouter } from 'react-router'
import { AppContent } from './AppContent'
import { Toaster } from './components/ui/Toaster'
import { useTheme } from './runtime/useTheme'

export function MainWindowRoot() {
  const theme = useTheme()
  return (
    <HashRouter>
      <AppContent {...theme} />
      <Toaster theme={theme.themeMode} />
    </HashRouter>
  )
}
