/*
 * Measures the text processing that follows a dictation in two ways: how it grows with the length
 * of different texts, and how long the glossary alone takes on 300 words. Both use the same
 * generated glossary, which also supplies the voice commands. The results of the processing are
 * discarded, because only the time counts.
 */
import { shouldCleanupAssemblyAiLiveTranscript } from '../../app/src/services/live/assemblyAiLiveCleanupPolicy'
import { stitchLiveTranscriptFragments } from '../../app/src/services/live/liveTranscriptStitcher'
import { sanitizeFullLiveTranscript } from '../../app/src/services/live/whisperArtifactSanitizer'
import { contract } from '../../app/src/services/textProcessor/corrections'
import { applySmartGlossaryCorrections } from '../../app/src/services/textProcessor/smartGlossaryMatcher'
import { replaceVoiceCommands } from '../../app/src/services/textProcessor/voiceCommandMatcher'
import { measureGrowth, repeatWords } from './growth'
import { againstLimit } from './limit'

/**
 * Holds near misses of the first two terms ("Kubernetis", "Postgre SQL"), a full stop in
 * mid-sentence and a closing phrase, so that the repair steps find something to work on.
 */
const SPEECH =
  'The first version works fine on Kubernetis, and we can show it on Monday. Have you seen the new report about Postgre SQL? ' +
  'I am sure. that you are right, so send it to the whole team with my signature. Thank you for watching.'

const SYLLABLES = 'ka lo mi ber net sys tra vo gen port data link mon ster ing ler'.split(' ')

/** Invented names, as varied as real ones. Some have two words. */
const TERMS = [
  'Kubernetes',
  'PostgreSQL',
  ...Array.from({ length: 498 }, (_, index) => {
    // Without `index >> 4` the names would repeat after 16, as the other three picks depend only
    // on the index modulo 16. Index 4 picks 4, 0, 12 and 12, which gives "netkamonmon", and being
    // divisible by 4 it is split into "netka monmon".
    const syllables = [index, index >> 4, index * 7, index * 3].map((each) => SYLLABLES[each % SYLLABLES.length])
    return syllables.join('').replace(/^(.{5})/, index % 4 ? '$1' : '$1 ')
  }),
]
const COMMANDS = Object.fromEntries(TERMS.slice(0, 100).map((term) => [`my ${term}`, term]))

const TEXTS: { name: string; write: (size: number) => string }[] = [
  { name: 'prose', write: (size) => repeatWords(SPEECH, size) },
  { name: 'no punctuation', write: (size) => repeatWords(SPEECH.replace(/[.,?]/g, ''), size) },
  { name: 'outros', write: (size) => repeatWords('thanks for watching', size) },
  { name: 'a run of spaces', write: (size) => `one${' '.repeat(size)}two` },
  { name: 'a run of dots', write: (size) => `one ${'. '.repeat(size)}two` },
]

/**
 * The cleanup decision needs the results of both steps before it. The glossary starts again from
 * the raw text, and the voice commands then search its corrected output.
 */
function finish(text: string): void {
  const stitched = stitchLiveTranscriptFragments(text)
  const artifactSanitizerResult = sanitizeFullLiveTranscript(text, { languageCode: 'en' })
  shouldCleanupAssemblyAiLiveTranscript({ text: stitched.text, artifactSanitizerResult })
  const spelled = applySmartGlossaryCorrections(text, TERMS)
  replaceVoiceCommands(spelled, COMMANDS, {}, contract)
}

export const measureVocabulary = (): string =>
  TEXTS.map(({ name, write }) => measureGrowth(`Repair and vocabulary, ${name}`, write, finish)).join('\n')

/** The maximum delay that 500 terms may add to a 300-word dictation. */
const LONGEST_DELAY_MS = 50

export function measureGlossaryDelay(): string {
  const text = repeatWords(SPEECH, 300)
  const rounds = Array.from({ length: 20 }, () => {
    const start = performance.now()
    applySmartGlossaryCorrections(text, TERMS)
    return performance.now() - start
  })
  // The fastest of the 20 rounds is used, since warming up and other load on the machine only make
  // a round slower.
  const delay = Math.min(...rounds)
  return `500 glossary terms on 300 words: ${delay.toFixed(1)} ms, ${againstLimit(delay, LONGEST_DELAY_MS)}`
}
