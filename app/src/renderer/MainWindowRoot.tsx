/*
 * Sets up what the main window's content needs around it, with the toasts outside the error
 * boundary so that they stay when the content fails, and one theme shared by both.
 */
import { HashRouter } from 'react-router'
import { AppContent } from './AppContent'
import { ErrorBoundary } from './components/ErrorBoundary'
import { withTitleBar } from './components/layout/withTitleBar'
import { Toaster } from './components/ui/Toaster'
import { AudioProvider } from './providers/AudioProvider'
import { useTheme } from './runtime/useTheme'

export function MainWindowRoot() {
  const theme = useTheme()
  return (
    <HashRouter>
      <AudioProvider>
        <ErrorBoundary name="window" frame={withTitleBar}>
          <AppContent {...theme} />
        </ErrorBoundary>
      </AudioProvider>
      <Toaster theme={theme.themeMode} />
    </HashRouter>
  )
}
