import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { distance } from 'fastest-levenshtein'
import { openDesk } from '../../journeys/desk'
import { wordsOf } from '../../journeys/desk/speech'
import { until } from '../../journeys/desk/until'
import { startWriting } from '../../journeys/desk/writer'
import { createRecogniser } from '../../servers/recogniser/recogniser'
import { transcribe } from '../../servers/recogniser/transcribe'
import { startServers } from '../../servers/start'

/** How many percentage points of word error the application may add to the recogniser's. */
const MOST_ADDED_POINTS = 4
/** The number of consecutive words that count as a passage. The script repeats none. */
const PASSAGE_WORDS = 4

/** Two minutes of speech with no pause long enough to end an utterance, compared to the recogniser alone. */
export async function measureLongDictation(built: string) {
  const script = readFileSync(new URL('longDictation.txt', import.meta.url), 'utf8')
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  const speech = join(desk.home, 'speech.wav')
  execFileSync('flite', ['-voice', 'slt', '-t', script, '-o', speech])

  const recogniser = createRecogniser()
  const alone = await transcribe(recogniser, new Blob([readFileSync(speech)]))
  await recogniser.stop()

  const writer = await startWriting(desk, servers, built)
  await writer.startDictation()
  await desk.microphone.hear(speech)
  await writer.pressDictationKey()
  const written = await until('the text', writer.written)
  await desk.close()
  await servers.stop()

  const [error, errorAlone] = [wordError(script, written), wordError(script, alone.text)]
  const repeats = countRepeatedPassages(written)
  const hasFailed = repeats > 0 || error > errorAlone + MOST_ADDED_POINTS
  if (hasFailed) process.exitCode = 1
  return (
    `A dictation of ${Math.round(alone.seconds)} seconds: ${error.toFixed(1)} percent word error against ` +
    `${errorAlone.toFixed(1)} for the recogniser alone, ${repeats} repeated passages` +
    (hasFailed ? ` (allowed: ${MOST_ADDED_POINTS} points more, and no repeat)` : '')
  )
}

/** Wrong, missing and added words, as a percentage of the spoken words. */
function wordError(spoken: string, heard: string) {
  const [said = [], got = []] = [spoken, heard].map((text) => wordsOf(text).split(' '))
  // The edit distance works on characters, so each word is mapped to one character.
  const vocabulary = [...new Set([...said, ...got])]
  const encode = (words: string[]) => String.fromCharCode(...words.map((word) => vocabulary.indexOf(word)))
  return (100 * distance(encode(said), encode(got))) / said.length
}

/** A long repeat counts once. */
function countRepeatedPassages(text: string) {
  const words = text.split(' ')
  const passages = words.slice(PASSAGE_WORDS - 1).map((_, start) => words.slice(start, start + PASSAGE_WORDS).join(' '))
  const isRepeat = passages.map((passage, index) => passages.indexOf(passage) < index)
  return isRepeat.filter((repeats, index) => repeats && !isRepeat[index - 1]).length
}
