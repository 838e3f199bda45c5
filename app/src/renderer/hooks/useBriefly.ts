import { useCallback, useEffect, useState } from 'react'

/** A flag that clears itself after a delay. Setting it again restarts the delay. */
export function useBriefly(durationMs: number) {
  const [raised, setRaised] = useState<object>()
  useEffect(() => {
    if (!raised) return
    const timer = setTimeout(() => setRaised(undefined), durationMs)
    return () => clearTimeout(timer)
  }, [raised, durationMs])
  const set = useCallback((isOn: boolean) => setRaised(isOn ? {} : undefined), [])
  return [raised !== undefined, set] as const
}
