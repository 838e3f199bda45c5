/** The pieces that the imitated chats share. */
import { type ReactNode, useEffect, useRef } from 'react'
import { styled } from '../../ui/styled'

/**
 * `shrink-0` keeps the header at full height while the log below it takes up the shortage of space
 * and scrolls.
 */
export const ChatHeader = ({ picture, title, subtitle }: { picture: string; title: string; subtitle: string }) => (
  <div className="flex shrink-0 items-center gap-3 border-b px-4 py-3">
    <img src={picture} alt={title} className="size-10 rounded-full" draggable={false} />
    <div>
      <h2 className="font-semibold">{title}</h2>
      <p className="text-xs text-muted">{subtitle}</p>
    </div>
  </div>
)

/** Keeps its newest content in view. */
export function ChatLog({ children }: { children: ReactNode }) {
  const log = useRef<HTMLDivElement>(null)
  // Observed besides the log, because a new message makes this inner box taller while the log
  // keeps its own height.
  const content = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // Runs on any change of size, and once when observing starts. With 500 pixels of content in a
    // log 300 high, it asks for 500 and the browser stops at 200, the lowest position.
    const observer = new ResizeObserver(() => log.current?.scrollTo(0, log.current.scrollHeight))
    for (const { current } of [log, content]) if (current) observer.observe(current)
    return () => observer.disconnect()
  }, [])
  return (
    <div ref={log} role="log" className="min-h-0 flex-1 overflow-y-auto">
      <div ref={content} className="flex flex-col items-start gap-2.5 p-4">
        {children}
      </div>
    </div>
  )
}

/**
 * `whitespace-pre-wrap` keeps the line breaks of a dictated message, and `wrap-anywhere` stops a
 * long word from widening the bubble.
 */
const bubble = 'max-w-[85%] animate-fade-in rounded-2xl px-3.5 py-2 leading-6.5 wrap-anywhere whitespace-pre-wrap'
export const TheirMessage = styled('p', `${bubble} rounded-bl-md bg-marked`)
export const OwnMessage = styled('p', `${bubble} self-end rounded-br-md bg-accent text-white`)

/**
 * A status region, so the tip is read out without taking the focus from the field.
 */
export const ChatTip = ({ title, children }: { title: string; children: ReactNode }) => (
  <div
    role="status"
    className="mt-1 w-full animate-fade-in rounded-xl border border-accent/25 bg-accent/6 px-3.5 py-2.5"
  >
    <p className="text-[0.8125rem] font-semibold text-accent-text">{title}</p>
    <p className="leading-6.5">{children}</p>
  </div>
)
