import { useEffect, useState } from 'react'
import { TransitionOverlay } from './TransitionOverlay'

/** A fast start is over before this, and shows no flicker. */
const PATIENCE_MS = 280

export function LoadingIndicator() {
  const [isShown, setShown] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [])
  return isShown && <TransitionOverlay className="z-1350" />
}
