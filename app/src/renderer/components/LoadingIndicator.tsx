import { useEffect, useState } from 'react'
import { TransitionOverlay } from './TransitionOverlay'

/** The indicator is delayed so that it does not flicker on a fast start. */
const PATIENCE_MS = 280

export function LoadingIndicator() {
  const [isShown, setShown] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [])
  return isShown && <TransitionOverlay className="z-1350" />
}
