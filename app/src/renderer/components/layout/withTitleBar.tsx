import type { ReactNode } from 'react'
import { WindowTitleBar } from './WindowTitleBar'

/** Covers the window with `content`, and keeps the means to move and close it. */
export const withTitleBar = (content: ReactNode) => (
  <div className="fixed inset-0 z-1350 flex flex-col bg-canvas">
    <WindowTitleBar />
    {content}
  </div>
)
