import { useEffect, useEffectEvent } from 'react'
import { on, type WindowEventName, type WindowEvents } from '../../services/windowEvents'

/** Listens while the component is mounted. Neither the list nor the listener has to be memoised. */
export function useWindowEvent<Name extends WindowEventName>(
  names: Name | readonly Name[],
  listener: (detail: WindowEvents[Name]) => void,
): void {
  const handle = useEffectEvent(listener)
  useEffect(() => on(names, (detail) => handle(detail)), [String(names)])
}
