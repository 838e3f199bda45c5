import { dropPunctuationAfterColon } from '../../app/src/shared/text/colonPunctuation'
import { removeFillerUm } from '../../app/src/shared/text/disfluencyCleanup'
import { cleanupLocalTranscript } from '../../app/src/shared/text/localTranscriptCleanup'
import { buildPauseParagraphs } from '../../app/src/shared/text/pauseParagraphs'
import { formatSharedMessageParagraphs } from '../../app/src/shared/text/sharedMessageParagraphs'

/** Ten times the text may take this many times as long. */
const LIMIT = 15
const ROUNDS = 20

const SPEECH =
  'The first version works fine, and we can show it on Monday. Have you seen the new report? I have not read it yet.'

function repeatWords(text: string, count: number): string {
  const words = text.split(' ')
  return Array.from({ length: count }, (_, index) => words[index % words.length]).join(' ')
}

const TEXTS: Record<string, (size: number) => string> = {
  prose: (size) => repeatWords(SPEECH, size),
  'no sentence mark': (size) => repeatWords(SPEECH.replace(/[.,?]/g, ''), size),
  'an "um" in every sentence': (size) => repeatWords(SPEECH.replace(/(?<=[.?] )/g, 'Um, '), size),
  'a run of blanks': (size) => `one${' '.repeat(size)}two`,
  'a run of equal letters': (size) => `one ${'a'.repeat(size)}b two`,
}

function finish(text: string): void {
  const tokens = text.match(/\s?\S+|\s/g) ?? []
  const paragraphs = buildPauseParagraphs({ tokens, timestamps: tokens.map((_, index) => index * 0.3) })
  dropPunctuationAfterColon(cleanupLocalTranscript(paragraphs))
  formatSharedMessageParagraphs(text)
  removeFillerUm(text, 'en')
}

function time(text: string, runs: number): number {
  const start = performance.now()
  for (let run = 0; run < runs; run++) finish(text)
  return (performance.now() - start) / runs
}

/** How much longer the final text steps take on 10,000 words, or characters, than on 1,000. */
export function measureFinalTextSteps(): { name: string; ratio: number; limit: number }[] {
  return Object.entries(TEXTS).map(([name, write]) => {
    const [short, long] = [write(1_000), write(10_000)]
    // Both in every round, and the best of each: a busy machine then slows neither alone.
    const rounds = Array.from({ length: ROUNDS }, () => ({ short: time(short, 10), long: time(long, 1) }))
    const ratio = Math.min(...rounds.map((round) => round.long)) / Math.min(...rounds.map((round) => round.short))
    return { name: `final text steps, ten times as much: ${name}`, ratio, limit: LIMIT }
  })
}
