import type { Recogniser } from '../recogniser/recogniser'
import { createUtterances, type Utterance } from '../recogniser/utterances'
import { endpoint, type Token, tokensOf } from './tokens'

const secondsBetweenPartials = 0.3
// Sounds that are too soft to count as speech can still belong to the last word.
const secondsAfterWord = 0.15

export interface Progress {
  tokens: Token[]
  final_audio_proc_ms: number
  total_audio_proc_ms: number
  finished?: true
}

/**
 * Turns streaming audio into tokens. The model only handles whole utterances, so the current one is decoded repeatedly
 * until a pause ends it.
 */
export function createDictation(recogniser: Pick<Recogniser, 'hear'>, report: (progress: Progress) => void) {
  const utterances = createUtterances()
  const completed: Utterance[] = []
  let partial: { start: number; end: number; text: string } | undefined
  let said = ''
  let finalSeconds = 0
  let isEnding = false
  let isWorking = false

  function tell(tokens: Token[], finished?: true) {
    const milliseconds = (seconds: number) => Math.round(seconds * 1000)
    report({
      tokens,
      final_audio_proc_ms: milliseconds(finalSeconds),
      total_audio_proc_ms: milliseconds(utterances.length()),
      ...(finished && { finished }),
    })
  }

  /**
   * The last guess can be reused when only silence followed it. A guess that reaches past a forced cut cannot: its last
   * words belong to the next utterance.
   */
  function heardBefore({ start, end, speechEnd }: Utterance) {
    if (partial?.start !== start) return undefined
    return partial.end >= speechEnd + secondsAfterWord && partial.end <= end ? partial : undefined
  }

  function isWorthGuessing(running: Utterance) {
    if (heardBefore(running)) return false
    // The speaker may have finished, so decode now to have the text ready when the audio ends.
    const pauses = running.end >= running.speechEnd + secondsAfterWord
    return pauses || running.end - (partial?.end ?? running.start) >= secondsBetweenPartials
  }

  async function hear(utterance: Utterance) {
    const text = heardBefore(utterance)?.text ?? (await recogniser.hear(utterance.samples))
    partial = { start: utterance.start, end: utterance.end, text }
    return said && text ? ` ${text}` : text
  }

  async function settle(utterance: Utterance) {
    const text = await hear(utterance)
    partial = undefined
    said += text
    finalSeconds = utterance.end
    const tokens = tokensOf(text, true, utterance)
    tell(utterance.endedByPause ? [...tokens, endpoint] : tokens)
  }

  async function work() {
    if (isWorking) return
    isWorking = true
    for (;;) {
      const next = completed.shift()
      const running = next ? undefined : utterances.current()
      if (next) await settle(next)
      else if (isEnding) {
        if (running) await settle(running)
        finalSeconds = utterances.length()
        tell([], true)
        return
      } else if (running && isWorthGuessing(running)) {
        tell(tokensOf(await hear(running), false, running))
      } else break
    }
    isWorking = false
  }

  return {
    push(samples: Float32Array) {
      completed.push(...utterances.push(samples))
      return work()
    },
    end() {
      isEnding = true
      return work()
    },
  }
}
