import { distance } from 'fastest-levenshtein'

const folder = '/usr/share/pocketsphinx/test/data'
const novel = `${folder}/librivox/sense_and_sensibility_01_austen_64kb`

/** Recordings of human speech with their transcripts. The recogniser gets these clips right. */
export const SPEECH = {
  amiable: { file: `${novel}-0930.wav`, words: 'he might even have been made amiable himself' },
  selfish: {
    file: `${novel}-0890.wav`,
    words: 'unless to be rather cold hearted and rather selfish is to be ill disposed',
  },
  /** One second. */
  clubs: { file: `${folder}/cards/001.wav`, words: 'ten of clubs' },
}

/** Ignores case and punctuation, which the application may change. */
export const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .match(/[a-z]+/g)
    ?.join(' ') ?? ''

/**
 * Whether a text is these clips, each once and in this order, give or take a word. On a busy machine the recogniser drops
 * one now and then, so only tests of recognition compare exact words.
 */
export function resembles(...clips: { words: string }[]) {
  const spoken = clips.map(({ words }) => words).join(' ')
  return (text: string) => distance(wordsOf(text), spoken) <= spoken.length / 3
}
