import { useEffect, useEffectEvent } from 'react'

/** Calls the listener each time the network returns. */
export function useBackOnline(listener: () => void): void {
  const handle = useEffectEvent(listener)
  useEffect(() => {
    const onOnline = () => handle()
    window.addEventListener('online', onOnline)
    return () => window.removeEventListener('online', onOnline)
  }, [])
}
