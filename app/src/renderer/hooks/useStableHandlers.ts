import { useLayoutEffect, useRef, useState } from 'react'

/** Returns stable functions that call the latest handlers, so that memoised rows do not re-render. */
export function useStableHandlers<Handlers extends Record<keyof Handlers, (...args: never[]) => unknown>>(
  handlers: Handlers,
): Handlers {
  const newest = useRef(handlers)
  useLayoutEffect(() => {
    newest.current = handlers
  })
  const [stable] = useState(() => {
    const names = Object.keys(handlers) as (keyof Handlers)[]
    return Object.fromEntries(names.map((name) => [name, (...args: never[]) => newest.current[name](...args)]))
  })
  return stable as Handlers
}
