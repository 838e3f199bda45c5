/*
 * Measures whether the clean-up of a finished text slows down in proportion to its length. Each
 * writer in TEXTS makes a text of a requested size, and measureGrowth times finish on a short and
 * a long one. Long runs and missing punctuation are included because they can make a pattern
 * backtrack.
 */
import { dropPunctuationAfterColon } from '../../app/src/shared/text/colonPunctuation'
import { removeFillerUm } from '../../app/src/shared/text/disfluencyCleanup'
import { cleanupLocalTranscript } from '../../app/src/shared/text/localTranscriptCleanup'
import { buildPauseParagraphs } from '../../app/src/shared/text/pauseParagraphs'
import { formatSharedMessageParagraphs } from '../../app/src/shared/text/sharedMessageParagraphs'
import { measureGrowth, repeatWords } from './growth'

const SPEECH =
  'The first version works fine, and we can show it on Monday. Have you seen the new report? I have not read it yet.'

const TEXTS: Record<string, (size: number) => string> = {
  prose: (size) => repeatWords(SPEECH, size),
  'no punctuation': (size) => repeatWords(SPEECH.replace(/[.,?]/g, ''), size),
  'an "um" in every sentence': (size) => repeatWords(SPEECH.replace(/(?<=[.?] )/g, 'Um, '), size),
  'a run of spaces': (size) => `one${' '.repeat(size)}two`,
  'a run of identical letters': (size) => `one ${'a'.repeat(size)}b two`,
}

function finish(text: string): void {
  const tokens = text.match(/\s?\S+|\s/g) ?? []
  // A word takes one space with it, and further spaces become tokens of their own: "one", three
  // spaces and "two" give four tokens. The timestamps are evenly spaced, so no gap stands out.
  const paragraphs = buildPauseParagraphs({ tokens, timestamps: tokens.map((_, index) => index * 0.3) })
  dropPunctuationAfterColon(cleanupLocalTranscript(paragraphs))
  formatSharedMessageParagraphs(text)
  removeFillerUm(text, 'en')
}

export const measureFinalTextSteps = (): string =>
  Object.entries(TEXTS)
    .map(([name, write]) => measureGrowth(`Final text steps, ${name}`, write, finish))
    .join('\n')
