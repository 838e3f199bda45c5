export const samplesPerSecond = 16_000
const frameLength = 320
const seconds = (frames: number) => (frames * frameLength) / samplesPerSecond
const frames = (seconds: number) => Math.round((seconds * samplesPerSecond) / frameLength)

const pauseThatEnds = frames(0.7)
const leadIn = frames(0.3)
// A click or a knock is shorter than any word.
const shortestWord = frames(0.1)
// The recogniser becomes unreliable on much longer speech, so that is cut at its quietest point.
const longest = frames(20)
const cutSearch = frames(6)
const quietestSpeech = 0.004

interface Frame {
  samples: Float32Array
  loudness: number
  isSpeech: boolean
}

export interface Utterance {
  samples: Float32Array
  /** Seconds since the beginning of the audio. */
  start: number
  end: number
  /** The end of the last sound that could be speech. */
  speechEnd: number
  endedByPause: boolean
}

/** Cuts a stream of audio where the speaker pauses. */
export function createUtterances() {
  let rest = new Float32Array(0)
  let seen = 0
  let noise = quietestSpeech
  // During silence, a short pre-roll; during speech, the utterance.
  let current: Frame[] = []
  let isSpeaking = false

  function take(count: number, endedByPause: boolean): Utterance {
    const taken = current.splice(0, count)
    const first = seen - current.length - taken.length
    const samples = new Float32Array(taken.length * frameLength)
    taken.forEach((frame, i) => {
      samples.set(frame.samples, i * frameLength)
    })
    return {
      samples,
      start: seconds(first),
      end: seconds(first + taken.length),
      speechEnd: seconds(first + taken.findLastIndex((frame) => frame.isSpeech) + 1),
      endedByPause,
    }
  }

  function hear(samples: Float32Array): Utterance | undefined {
    const loudness = Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length)
    // The noise floor drops immediately and rises slowly.
    noise = Math.min(noise * 1.001, Math.max(loudness, quietestSpeech / 3))
    const isSpeech = loudness > Math.max(quietestSpeech, noise * 3)
    current.push({ samples, loudness, isSpeech })
    seen++

    isSpeaking ||= holdsWord(current)
    if (!isSpeaking) {
      if (current.length > leadIn + shortestWord) current.shift()
      return
    }
    const pause = current.length - 1 - current.findLastIndex((frame) => frame.isSpeech)
    const isOver = pause >= pauseThatEnds
    if (!isOver && current.length < longest) return
    const utterance = isOver ? take(current.length, true) : take(quietestPlace(current), false)
    isSpeaking = holdsWord(current)
    return utterance
  }

  return {
    /** Returns the utterances that this audio completed. */
    push(samples: Float32Array): Utterance[] {
      const audio = new Float32Array(rest.length + samples.length)
      audio.set(rest)
      audio.set(samples, rest.length)
      const whole = Math.floor(audio.length / frameLength)
      rest = audio.slice(whole * frameLength)
      return Array.from({ length: whole }, (_, i) => hear(audio.slice(i * frameLength, (i + 1) * frameLength))).filter(
        (utterance) => utterance !== undefined,
      )
    },
    /** The current utterance so far, or nothing during a pause. */
    current(): Utterance | undefined {
      if (!isSpeaking) return
      const kept = [...current]
      const utterance = take(current.length, false)
      current = kept
      return utterance
    },
    /** Seconds of audio so far. */
    length: () => seconds(seen),
  }
}

const holdsWord = (heard: Frame[]) => heard.filter((frame) => frame.isSpeech).length >= shortestWord

function quietestPlace(spoken: Frame[]) {
  const from = spoken.length - cutSearch
  const search = spoken.slice(from).map((frame) => frame.loudness)
  return from + search.indexOf(Math.min(...search)) + 1
}
