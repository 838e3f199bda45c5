/** Reports a run's progress to its listeners and the console. Dictated text must never be passed in. */
import type { LiveProviderId, LiveSessionOptions } from '../../../shared/liveTranscription'

type Listener = 'onTimingEvent' | 'onTranscriptActivity' | 'onProviderSpeechState' | 'onTurnFinalized'
type Details = Record<string, unknown>

export type RunReporter = ReturnType<typeof createRunReporter>

export function createRunReporter(
  { provider, logTag }: { provider: LiveProviderId; logTag: string },
  runId: string,
  options: LiveSessionOptions,
) {
  const log = (line: string, details?: Details) => console.log(`${logTag} ${line}`, { runId, ...details })
  const warn = (line: string, details?: Details) => console.warn(`${logTag} ${line}`, { runId, ...details })

  /** A listener that throws must not lose the user's text. */
  function tell<Name extends Listener>(name: Name, ...args: Parameters<NonNullable<LiveSessionOptions[Name]>>) {
    const listener = options[name] as ((...args: unknown[]) => void) | undefined
    try {
      listener?.(...args)
    } catch (error) {
      warn(`${name} failed`, { error })
    }
  }

  const timing = (event: string, details: Details) => tell('onTimingEvent', event, { runId, provider, ...details })
  const msSinceStart = () => (Number.isFinite(options.startTapAt) ? Date.now() - Number(options.startTapAt) : null)

  return {
    log,
    warn,
    timing,
    msSinceStart,
    /** The connect guard waits for this event. */
    socketOpened: () => timing('LIVE_SOCKET_OPEN', { socketOpenMs: msSinceStart() }),
    textArrived: (source: string, isFinal: boolean) =>
      tell('onTranscriptActivity', { detectedAt: Date.now(), isFinal, source }),
    speechState: (active: boolean) => tell('onProviderSpeechState', { active, detectedAt: Date.now() }),
    turnFinalized: () => tell('onTurnFinalized'),
  }
}
