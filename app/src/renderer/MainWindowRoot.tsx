import { HashRouter } from 'react-router'
import { AppContent } from './AppContent'
import { Toaster } from './components/ui/Toaster'
import { AudioProvider } from './providers/AudioProvider'
import { useTheme } from './runtime/useTheme'

export function MainWindowRoot() {
  const theme = useTheme()
  return (
    <HashRouter>
      <AudioProvider>
        <AppContent {...theme} />
      </AudioProvider>
      <Toaster theme={theme.themeMode} />
    </HashRouter>
  )
}
