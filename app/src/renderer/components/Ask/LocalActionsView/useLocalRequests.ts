import { useRef, useState } from 'react'
import { getLocalSpeechLanguage } from '../../../../services/settings/languageSettings'
import { isBusyPhase, isModelError, type LocalActionsState } from '../../../../shared/localActions'

/** The typed instruction, and the one request that the view may have in flight. */
export function useLocalRequests({ id: sessionId, phase, error }: LocalActionsState) {
  const { localActions } = window.desktopAPI
  const [input, setInput] = useState('')
  const [hasFailed, setFailed] = useState(false)
  const inFlight = useRef<object>(undefined)

  async function run(request: { command: string; repeat: boolean; turnId?: string }): Promise<void> {
    if (isBusyPhase(phase) || isModelError(error) || inFlight.current) return
    inFlight.current = request
    setFailed(false)
    if (!request.repeat) setInput('')
    const isAccepted = await localActions
      .run({ sessionId, speechLanguage: getLocalSpeechLanguage(), ...request })
      .catch(() => undefined)
    if (inFlight.current !== request) return
    inFlight.current = undefined
    setFailed(isAccepted === undefined)
    // Restore the refused text, unless the user has typed something else since.
    if (!isAccepted) setInput((typed) => typed || request.command)
  }

  return {
    input,
    setInput,
    /** The last request did not reach the conversation, so the state cannot report it. */
    hasFailed,
    send: (command: string) => void run({ command, repeat: false }),
    /** Without a turn, repeats the request that failed. */
    repeat: (turnId?: string) => void run({ command: '', repeat: true, turnId }),
    stop() {
      inFlight.current = undefined
      localActions.cancel()
    },
  }
}
