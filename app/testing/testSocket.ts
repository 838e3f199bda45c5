/** A WebSocket whose other end is the test, for the timing rules of live runs. */
import { vi } from 'vitest'
import type { LiveRun } from '../src/shared/liveTranscription'

/** The socket of the newest run. */
export let socket: TestSocket

class TestSocket {
  readonly OPEN = 1
  readyState = 0
  readonly sent: unknown[] = []
  onopen = () => {}
  onclose = (_: { code: number }) => {}
  onerror = () => {}
  onmessage = (_: { data: string }) => {}

  constructor(
    readonly url: string,
    readonly protocols: string[],
  ) {
    socket = this
  }
  send = (frame: unknown) => void this.sent.push(frame)
  close = (code = 1005) => {
    this.readyState = 3
    this.onclose({ code })
  }
  open() {
    this.readyState = 1
    this.onopen()
  }
  say = (message: object) => this.onmessage({ data: JSON.stringify(message) })
}

export const WebSocketClass = TestSocket as unknown as typeof WebSocket

/** Lets the run get its credentials and opens its socket. Needs fake timers. */
export async function connect<Run extends LiveRun>(run: Run): Promise<Run> {
  await vi.advanceTimersByTimeAsync(0)
  socket.open()
  return run
}

/** A message from the service, a wait in milliseconds, or the end of the audio. */
export type Step = object | number | 'stop'

/** Plays the steps, and returns the result with the milliseconds from the last step to it. */
export async function play(run: LiveRun, steps: Step[], tailMs = 300) {
  for (const step of steps) {
    if (step === 'stop') run.signalAudioEnd({ tailMs })
    else if (typeof step === 'number') await vi.advanceTimersByTimeAsync(step)
    else socket.say(step)
  }
  const lastStepAt = Date.now()
  await vi.advanceTimersByTimeAsync(20_000)
  const result = await run.awaitResult()
  return { ...result, source: result.metrics.resolveSource, after: Number(result.metrics.finalAt) - lastStepAt }
}

export const secondsOfAudio = (seconds: number) => new Uint8Array(seconds * 32_000)
export const secondsOfSpeech = (seconds: number) => new Int16Array(seconds * 16_000).fill(1000)
