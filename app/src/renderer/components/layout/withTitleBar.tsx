import type { ReactNode } from 'react'
import { WindowTitleBar } from './WindowTitleBar'

/** Fills the window with `content`, but keeps the title bar so that it can still be moved and closed. */
export const withTitleBar = (content: ReactNode) => (
  <div className="fixed inset-0 z-1350 flex flex-col bg-canvas">
    <WindowTitleBar />
    {content}
  </div>
)
