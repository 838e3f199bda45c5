import { useEffect } from 'react'

/** Runs `finish` on unmount and when the window closes or reloads, which unmounts nothing. Pass a stable function. */
export function useOnLeave(finish: () => void): void {
  useEffect(() => {
    window.addEventListener('pagehide', finish)
    return () => {
      window.removeEventListener('pagehide', finish)
      finish()
    }
  }, [finish])
}
