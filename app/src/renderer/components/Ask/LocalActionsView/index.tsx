import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { LocalActionsState } from '../../../../shared/localActions'
import { useAskRecents } from '../useAskRecents'
import { useAskWindowLayout } from '../useAskWindowLayout'
import { LocalChat } from './LocalChat'

/** The view of Local mode. The main process owns the conversation and sends all of it after every change. */
export function LocalActionsView() {
  const [state, setState] = useState<LocalActionsState | null>(null)
  const layout = useAskWindowLayout()
  const recents = useAskRecents()
  const wantsCaret = useRef(false)

  const receive = useEffectEvent((next: LocalActionsState | null) => {
    if (state && next && hasNewActivity(state, next)) recents.close()
    setState(next)
  })

  useEffect(() => {
    const { localActions } = window.desktopAPI
    let isOutdated = false
    localActions.getState().then(
      (answer) => isOutdated || receive(answer),
      // The next change brings the state.
      () => {},
    )
    const subscriptions = [
      localActions.onShowConversation(recents.close),
      localActions.onState((next) => {
        isOutdated = true
        receive(next)
      }),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [recents.close])

  // The key drops the typed text and the request in flight along with their conversation.
  return state && <LocalChat key={state.id} {...{ state, layout, recents, wantsCaret }} />
}

/** A spoken question began or an answer arrived, which the Recent list must not hide. */
const hasNewActivity = (before: LocalActionsState, { phase, turns }: LocalActionsState) =>
  (phase === 'listening' && before.phase !== phase) ||
  (phase === 'result' && before.turns.at(-1)?.id !== turns.at(-1)?.id)
