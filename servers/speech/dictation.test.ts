/*
 * Feeds synthetic audio to the streaming decoder in tenths of a second, at 16,000 samples per
 * second. The fake recogniser's words depend only on the number of samples, and each report
 * becomes one string, so the tests can pin when guesses, final texts and the end are sent.
 */
import { expect, it } from 'vitest'
import { createDictation, type Progress } from './dictation'

const tenth = 1600
const silence = new Float32Array(tenth)
const sound = Float32Array.from({ length: tenth }, (_, i) => Math.sin(i / 5) / 4)

/** Recognises one word per half second, and reports in the form `guess? final! <end>`. */
async function dictate(tenths: Float32Array[]) {
  const said: string[] = []
  let decoded = 0
  const recogniser = {
    hear: async (samples: Float32Array) => {
      decoded++
      return Array.from({ length: Math.ceil(samples.length / (5 * tenth)) }, (_, i) => `w${i}`).join(' ')
    },
  }
  const dictation = createDictation(recogniser, ({ tokens, finished }: Progress) => {
    const text = tokens.map((token) => token.text).join('')
    said.push(finished ? 'finished' : text + (tokens[0]?.is_final ? '!' : '?'))
  })
  // Each push is awaited so that its decoding is over before the next tenth arrives. Pushes made
  // during a decode would share later guesses.
  for (const samples of tenths) await dictation.push(samples)
  const decodedBeforeEnd = decoded
  await dictation.end()
  return { said, decodedAfterEnd: decoded - decodedBeforeEnd }
}

const times = (count: number, samples: Float32Array) => Array<Float32Array>(count).fill(samples)

it('sends partial results a few times a second during speech', async () => {
  const { said } = await dictate(times(10, sound))
  // Guesses at 0.3, 0.6 and 0.9 seconds round up to 1, 2 and 2 words, and the whole second gives
  // 2.
  expect(said).toEqual(['w0?', 'w0 w1?', 'w0 w1?', 'w0 w1!', 'finished'])
})

it('finalises an utterance at a pause and continues after it', async () => {
  const { said } = await dictate([...times(3, sound), ...times(9, silence), ...times(3, sound)])
  expect(said.filter((text) => !text.endsWith('?'))).toEqual(['w0<end>!', ' w0!', 'finished'])
})

it('has the text ready when the speaker pauses before the end', async () => {
  expect(await dictate([...times(6, sound), ...times(3, silence)])).toMatchObject({ decodedAfterEnd: 0 })
  // The last guess ended at 0.9 seconds with speech still following, so it cannot be reused and
  // the end costs one decode.
  expect(await dictate(times(10, sound))).toMatchObject({ decodedAfterEnd: 1 })
})

it('repeats no word when long speech is cut before the end of the last partial', async () => {
  // Without a pause, the cut falls on the quiet sound at 16 seconds, after partials that reached 20.
  const soft = sound.map((sample) => sample / 2)
  const { said } = await dictate([...times(159, sound), soft, ...times(60, sound)])
  // Text after the first utterance starts with a space, which would count as an extra empty word
  // without the trim.
  const settled = said.filter((text) => text.endsWith('!')).map((text) => text.trim().split(' ').length)
  // A cut inside the quiet tenth leaves just under 16 seconds, 32 words, and just over 6 seconds,
  // 13 words.
  expect(settled).toEqual([32, 13])
})

it('keeps the words after a cut when the audio ends right then', async () => {
  const soft = sound.map((sample) => sample / 2)
  const { said } = await dictate([...times(159, sound), soft, ...times(40, sound)])
  expect(said.filter((text) => text.endsWith('!'))).toHaveLength(2)
})

it('reports nothing for silence', async () => {
  expect((await dictate(times(20, silence))).said).toEqual(['finished'])
})
