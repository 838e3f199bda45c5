import { HashRouter } from 'react-router'
import { Toaster } from 'sonner'
import { AppContent } from './AppContent'
import { useTheme } from './runtime/useTheme'

export function MainWindowRoot() {
  const theme = useTheme()
  return (
    <HashRouter>
      <AppContent {...theme} />
      <Toaster theme={theme.themeMode} position="bottom-right" />
    </HashRouter>
  )
}
