/** The text worker's process. It handles its messages one by one, except a cancel, which acts at once. */
import { createTurns } from '../../utils/inTurn'
import { connectToMainProcess } from '../workers/mainProcess'
import type { RequestMessage } from '../workers/protocol'
import type { LocalLlmProtocol } from './localLlmProtocol'
import { LocalLlmRuntime, startRuntime } from './worker/localLlmRuntime'

const main = connectToMainProcess<LocalLlmProtocol>()
const turns = createTurns()
const runtime = new LocalLlmRuntime()
/** Shared by all runs that have arrived since the last cancel, so that a cancel also stops those that still wait. */
let runs = new AbortController()

main.onMessage((message) => {
  if (message.type === 'cancel') {
    runs.abort(new Error('cancelled'))
    runs = new AbortController()
    return
  }
  const { signal } = runs
  void turns.inTurn(() => main.answer(message.requestId, () => serve(message, signal)))
})

function serve(message: RequestMessage<LocalLlmProtocol>, signal: AbortSignal) {
  switch (message.type) {
    case 'start':
      return startRuntime().then(() => undefined)
    case 'load':
      return runtime.load(message)
    case 'prime':
      return runtime.prime(message.system)
    case 'run':
      return runtime.run(message.request, {
        signal,
        onText: (text) => main.send({ type: 'token', requestId: message.requestId, text }),
      })
  }
}
