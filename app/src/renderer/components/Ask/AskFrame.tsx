/*
 * Wraps a view in the window's header and edges, and turns clicks and keys into calls to the
 * desktop API. The layout is a prop, so minimising only sends a request here, and the frame
 * changes once a new layout arrives. While minimised, the children are unmounted, so state that
 * must survive has to be kept above them.
 */
import { ChevronDown, History, Minus, X } from 'lucide-react'
import { type ReactNode, type RefObject, useEffect, useEffectEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import type { AskWindowLayout } from '../../../shared/ask'
import { Spinner } from '../ui/Spinner'
import { AskResizeGrip, AskResizeHandles } from './AskResizeHandles'
import { AskIconButton } from './AskTooltip'
import type { AskRecents } from './useAskRecents'
import { useHeightReport } from './useAskReports'

interface AskFrameProps {
  ref: RefObject<HTMLElement | null>
  /** Its accessible name. */
  label?: string
  layout: AskWindowLayout
  recents: AskRecents
  onLeaveRecents: () => void
  /** Replaces the default, which closes the window. */
  onEscape?: () => void
  /** Beside the title. */
  chips?: ReactNode
  children: ReactNode
}

/** What every view of the Ask window has: the header that moves it, the edges that resize it, and Escape to close it. */
export function AskFrame({ ref, label, layout, recents, onLeaveRecents, onEscape, chips, children }: AskFrameProps) {
  const { t } = useTranslation('settings')
  const { askWindow } = window.desktopAPI
  const { minimized, userSized } = layout
  // When minimised, even a window sized by the user shrinks to its header. In the other cases
  // without a user size, the content sets the height, between 120 and 560 px.
  const fillsWindow = userSized && !minimized
  // A frame that fills the window takes its height from it, so there is no content height to
  // report.
  useHeightReport(ref, !fillsWindow)
  useWindowKeys(onEscape ?? askWindow.dismiss)

  function toggleRecents() {
    // The recents list is told whether the window is expanded at the moment of the click.
    if (!recents.isOpen) return recents.open(!minimized)
    // Leaving the list also expands the window, because the conversation cannot be seen while only
    // the header is drawn.
    askWindow.setMinimized(false)
    onLeaveRecents()
  }

  // The header bar alone leaves no room above or below.
  const side = minimized ? 'left' : 'bottom'
  const recentsLabel = t(recents.isOpen ? 'askTooltips.backToConversation' : 'askTooltips.recentConversations')
  return (
    <main
      ref={ref}
      aria-label={label}
      tabIndex={-1}
      className={twMerge(
        'relative flex flex-col overflow-hidden rounded-[14px] border bg-surface',
        fillsWindow ? 'h-dvh' : !minimized && 'max-h-[560px] min-h-[120px]',
      )}
    >
      <header
        className={twMerge('app-drag flex h-10 shrink-0 items-center gap-0.5 pr-1.5 pl-4', !minimized && 'border-b')}
      >
        <h1 className="mr-1.5 text-[0.8125rem] font-semibold whitespace-nowrap">Ask Vudedir</h1>
        <div className="flex min-w-0 flex-1 items-center gap-1.5 overflow-hidden">{chips}</div>
        <AskIconButton
          label={recentsLabel}
          hint={recents.isLoading ? t('askWindow.recentLoading') : recentsLabel}
          side={side}
          aria-pressed={recents.isOpen}
          aria-busy={recents.isLoading}
          className="aria-pressed:bg-marked aria-pressed:text-text"
          onClick={toggleRecents}
        >
          {recents.isLoading ? <Spinner /> : <History />}
        </AskIconButton>
        <AskIconButton
          label={t(minimized ? 'askTooltips.expand' : 'tooltips.minimize')}
          side={side}
          onClick={() => askWindow.setMinimized(!minimized)}
        >
          {minimized ? <ChevronDown /> : <Minus />}
        </AskIconButton>
        <AskIconButton
          label={t('askTooltips.closeAndClear')}
          hint={t('askTooltips.closeAndClearEsc')}
          side={side}
          onClick={() => askWindow.dismiss()}
        >
          <X />
        </AskIconButton>
      </header>
      {!minimized && (
        <>
          {children}
          <AskResizeGrip />
          <AskResizeHandles />
        </>
      )}
    </main>
  )
}

function useWindowKeys(onEscape: () => void): void {
  // The effect event calls the latest onEscape, so the listeners can be added once although the
  // callback may change with each render.
  const handleEscape = useEffectEvent(onEscape)
  useEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      // This listener is on the window, so a handler further in can keep Escape to itself by
      // stopping propagation, as AskComposer does while its field has text.
      if (event.key !== 'Escape' || event.isComposing) return
      event.preventDefault()
      handleEscape()
    }
    // Copy plain text, so that the page's colours and font are not pasted into the user's document.
    function copyPlainText(event: ClipboardEvent) {
      const text = document.getSelection()?.toString()
      // With nothing selected there is nothing to replace, and a textarea already copies plain
      // text, so both are left to the browser.
      if (!text || event.target instanceof HTMLTextAreaElement) return
      // Without this, the browser would ignore the text set below and copy the selection with its
      // formatting.
      event.preventDefault()
      event.clipboardData?.setData('text/plain', text)
    }
    window.addEventListener('keydown', onKeyDown)
    window.addEventListener('copy', copyPlainText)
    return () => {
      window.removeEventListener('keydown', onKeyDown)
      window.removeEventListener('copy', copyPlainText)
    }
  }, [])
}
