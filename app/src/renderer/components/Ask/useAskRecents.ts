import { useCallback, useEffect, useState } from 'react'
import type { AskRecentItem } from '../../../shared/ask'

const RECENTS_WAIT_MS = 2500

export interface RecentList {
  status: 'loading' | 'unavailable' | 'ready'
  items: AskRecentItem[]
  /** The conversation stays on screen until the list is there, which spares the window a jump in height. */
  keepConversation?: boolean
}

export type AskRecents = ReturnType<typeof useAskRecents>

/** The Recent view. The user opens it in the header, and the main process for the tray and the floating button. */
export function useAskRecents() {
  const [list, setList] = useState<RecentList>()

  const open = useCallback((keepConversation: boolean) => {
    window.desktopAPI.askWindow.setMinimized(false)
    setList({ status: 'loading', items: [], keepConversation })
    window.desktopAPI.askWindow.requestRecents()
  }, [])
  const close = useCallback(() => setList(undefined), [])

  useEffect(() => {
    const { askWindow } = window.desktopAPI
    const subscriptions = [
      askWindow.onShowRecents(() => open(false)),
      askWindow.onRecents((items) => setList((current) => current && { status: 'ready', items })),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [open])

  useEffect(() => {
    if (list?.status !== 'loading') return
    const timer = setTimeout(() => setList({ status: 'unavailable', items: [] }), RECENTS_WAIT_MS)
    return () => clearTimeout(timer)
  }, [list])

  return {
    open,
    close,
    isOpen: list !== undefined,
    isLoading: list?.status === 'loading',
    /** The list, once it takes the place of the conversation. */
    pane: list?.keepConversation ? undefined : list,
  }
}
