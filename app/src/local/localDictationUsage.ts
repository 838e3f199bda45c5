/** Local mode reports nothing to the backend, so each account's usage is counted on the device. */
import { getStorageNamespace, storageGetOwnJSON, storageSetJSON } from '../services/settings/storageNamespace'
import { raise } from '../services/windowEvents'

const STORAGE_KEY = 'local_dictation_usage'

export interface LocalDictationUsage {
  words: number
  seconds: number
  wordsToday: number
  secondsToday: number
}

const amount = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0)
/** Without leading zeros, unlike the days elsewhere: stored counters are compared with it. */
const dayKey = (time: Date) => `${time.getFullYear()}-${time.getMonth() + 1}-${time.getDate()}`

/** Unlike a split at spaces, the segmenter also counts Chinese and Japanese. */
const WORD_SEGMENTER = new Intl.Segmenter(undefined, { granularity: 'word' })

function countWordSegments(text: string): number {
  let words = 0
  for (const { isWordLike } of WORD_SEGMENTER.segment(text)) if (isWordLike) words++
  return words
}

export function getLocalDictationUsage(now = new Date()): LocalDictationUsage {
  const stored = (storageGetOwnJSON(STORAGE_KEY) ?? {}) as Record<string, unknown>
  const isToday = stored.day === dayKey(now)
  return {
    words: amount(stored.words),
    seconds: amount(stored.seconds),
    wordsToday: isToday ? amount(stored.wordsToday) : 0,
    secondsToday: isToday ? amount(stored.secondsToday) : 0,
  }
}

interface CountedDictation {
  /** The account that dictated. After a sign-out or a switch the dictation is counted for nobody. */
  namespace: string
  text: string
  audioSeconds?: number | null
  now?: Date
}

export function recordLocalDictationUsage({ namespace, text, audioSeconds, now = new Date() }: CountedDictation): void {
  if (namespace !== getStorageNamespace()) return
  const words = countWordSegments(text)
  if (words === 0) return

  const seconds = amount(audioSeconds)
  const before = getLocalDictationUsage(now)
  storageSetJSON(STORAGE_KEY, {
    day: dayKey(now),
    words: before.words + words,
    seconds: before.seconds + seconds,
    wordsToday: before.wordsToday + words,
    secondsToday: before.secondsToday + seconds,
  })
  raise('local-dictation-usage-updated')
}
