import { againstLimit } from './limit'

/** Ten times the text may take this many times as long. */
export const LIMIT = 15
const ROUNDS = 20

export function repeatWords(text: string, count: number): string {
  const words = text.split(' ')
  return Array.from({ length: count }, (_, index) => words[index % words.length]).join(' ')
}

function time(work: () => void, runs: number): number {
  const start = performance.now()
  for (let run = 0; run < runs; run++) work()
  return (performance.now() - start) / runs
}

/**
 * Reports how much longer a text step takes for 10,000 words than for 1,000.
 * @param write makes a text of the given size
 */
export function measureGrowth(name: string, write: (size: number) => string, work: (text: string) => void): string {
  const [short, long] = [write(1_000), write(10_000)]
  // Measure both in every round and keep the best of each, so that machine load affects them equally.
  const rounds = Array.from({ length: ROUNDS }, () => ({
    short: time(() => work(short), 10),
    long: time(() => work(long), 1),
  }))
  const ratio = Math.min(...rounds.map((round) => round.long)) / Math.min(...rounds.map((round) => round.short))
  return `${name}: ${ratio.toFixed(1)} times as long for ten times the text, ${againstLimit(ratio, LIMIT)}`
}
