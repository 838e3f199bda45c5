/*
 * Draws the bar at the top of the window and, outside macOS, the buttons that minimize, maximize
 * and close it. The buttons only send requests to the desktop API. The middle button's icon and
 * label follow the measured window size instead, so they change once the window has really been
 * resized.
 */
import { Copy, type LucideIcon, Minus, Square, X } from 'lucide-react'
import { type ReactNode, useSyncExternalStore } from 'react'
import { useTranslation } from 'react-i18next'
import { isMac } from '../../../shared/operatingSystem'

/** Only macOS has native window controls. Elsewhere this bar moves and closes the window. */
export function WindowTitleBar({ children }: { children?: ReactNode }) {
  return (
    <header className="app-drag flex h-10 shrink-0 items-center gap-2 pl-2">
      {children}
      {!isMac && <WindowControls />}
    </header>
  )
}

function WindowControls() {
  const { t } = useTranslation('settings')
  // The snapshot is a boolean, so a resize renders again only when the answer flips. With 1920 ×
  // 1040 available, a window of that size counts as maximized and one 1919 wide does not.
  const isMaximized = useSyncExternalStore(followSize, fillsScreen)
  const { minimizeMainWindow, maximizeRestoreMainWindow, closeMainWindow } = window.desktopAPI
  return (
    <div className="ml-auto flex h-full">
      <Control icon={Minus} label={t('tooltips.minimize')} onClick={() => minimizeMainWindow()} />
      <Control
        icon={isMaximized ? Copy : Square}
        label={isMaximized ? t('tooltips.restore') : t('tooltips.maximize')}
        onClick={() => maximizeRestoreMainWindow()}
      />
      <Control
        icon={X}
        label={t('tooltips.close')}
        onClick={() => closeMainWindow()}
        className="hover:bg-danger hover:text-white"
      />
    </div>
  )
}

interface ControlProps {
  icon: LucideIcon
  label: string
  onClick: () => void
  className?: string
}

/**
 * A given `className` replaces the default hover colours, so they can't compete with the close
 * button's red.
 */
const Control = ({ icon: Icon, label, onClick, className = 'hover:bg-marked hover:text-text' }: ControlProps) => (
  <button
    type="button"
    tabIndex={-1}
    aria-label={label}
    title={label}
    onClick={onClick}
    className={`grid w-11 place-content-center text-muted transition-colors ${className}`}
  >
    <Icon className={Icon === X ? 'size-4' : 'size-3.5 -scale-x-100'} />
  </button>
)

/** There is no event that tells a page when its window is maximized. */
const fillsScreen = () =>
  window.outerWidth >= window.screen.availWidth && window.outerHeight >= window.screen.availHeight

/**
 * Defined outside the component because React subscribes again whenever it receives a different
 * function.
 */
function followSize(onChange: () => void) {
  window.addEventListener('resize', onChange)
  return () => window.removeEventListener('resize', onChange)
}
