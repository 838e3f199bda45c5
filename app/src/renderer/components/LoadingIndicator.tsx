import { useEffect, useState } from 'react'

/** A fast start is over before this, and shows no flicker. */
const PATIENCE_MS = 280

export function LoadingIndicator() {
  const [isShown, setShown] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [])
  if (!isShown) return null
  return (
    <div className="pointer-events-none fixed inset-0 z-1350 flex animate-[fade_100ms] items-center justify-center gap-1.5">
      {[0, 120, 240].map((delay) => (
        <span
          key={delay}
          className="size-2 animate-hop rounded-full bg-accent"
          style={{ animationDelay: `${delay}ms` }}
        />
      ))}
    </div>
  )
}
