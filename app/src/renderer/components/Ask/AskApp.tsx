import { useEffect, useLayoutEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { getThemeChoice } from '../../../services/settings/appearanceSettings'
import type { AskMode } from '../../../shared/ask'
import { useSetting } from '../../hooks/useSetting'
import { TooltipProvider } from '../ui/Tooltip'
import { AskWindow } from './AskWindow'
import { LocalActionsView } from './LocalActionsView'

const HINT_DELAY_MS = 700

export function AskApp() {
  const mode = useAskMode()
  const theme = useSetting(getThemeChoice)
  // Without a choice, the styles follow the system.
  useLayoutEffect(() => {
    document.documentElement.dataset.theme = theme ?? ''
  }, [theme])

  return (
    <TooltipProvider delayDuration={HINT_DELAY_MS} disableHoverableContent>
      {mode === 'cloud' && <AskWindow />}
      {mode === 'local-actions' && <LocalActionsView />}
    </TooltipProvider>
  )
}

/** The main process holds its messages until the view of this mode has subscribed to them. */
function useAskMode(): AskMode | undefined {
  const [mode, setMode] = useState<AskMode>()
  useEffect(() => {
    const { askWindow } = window.desktopAPI
    void askWindow
      .getMode()
      .catch(() => 'cloud' as const)
      .then((answered) => setMode((announced) => announced ?? answered))
    // Render synchronously: the next message is already meant for the new view.
    return askWindow.onMode((announced) => flushSync(() => setMode(announced)))
  }, [])
  // The view is a child, so its effects have run by now.
  useEffect(() => {
    if (mode) window.desktopAPI.askWindow.ready()
  }, [mode])
  return mode
}
