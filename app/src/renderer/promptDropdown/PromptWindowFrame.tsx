/*
 * Draws the panel around a prompt window's content and calls `onEscape` for each Escape that
 * reaches the window, which a child can prevent by stopping the event.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react'

interface PromptWindowFrameProps {
  onEscape: () => void
  children: ReactNode
}

/** The panel that fills a prompt window. */
export function PromptWindowFrame({ onEscape, children }: PromptWindowFrameProps) {
  // An effect event sees the latest `onEscape`, so the listener can be added once and still never
  // call an outdated one.
  const onKeyDown = useEffectEvent(({ key }: KeyboardEvent) => {
    if (key === 'Escape') onEscape()
  })
  useEffect(() => {
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [])
  return <main className="flex h-full flex-col gap-2 rounded-[14px] border bg-surface p-2">{children}</main>
}
