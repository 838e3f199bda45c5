/** The page's two reports to the main process, which owns the window's size and decides when it appears. */
import { type RefObject, useEffect } from 'react'

type Root = RefObject<HTMLElement | null>

/** A hidden window may get no animation frames. */
const LONGEST_PAINT_MS = 80

const heightOf = (root: Root) => Math.ceil(root.current?.getBoundingClientRect().height ?? 0)

export function useHeightReport(root: Root, followsContent: boolean): void {
  useEffect(() => {
    if (!root.current || !followsContent) return
    const observer = new ResizeObserver(() => window.desktopAPI.askWindow.setHeight(heightOf(root)))
    observer.observe(root.current)
    return () => observer.disconnect()
  }, [root, followsContent])
}

/** Reports each time a new `content` is on screen. Pass nothing while there is nothing worth showing. */
export function usePaintReport(root: Root, content: object | undefined): void {
  useEffect(() => {
    if (!content) return
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(report)
    })
    const timer = setTimeout(report, LONGEST_PAINT_MS)
    function cancel() {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
    }
    function report() {
      cancel()
      window.desktopAPI.askWindow.rendered(heightOf(root))
    }
    return cancel
  }, [root, content])
}
