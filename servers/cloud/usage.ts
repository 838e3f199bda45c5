import type { Queries } from '../backend/database'

export interface Usage {
  kind: 'dictation' | 'file' | 'prompt'
  seconds?: number
  words?: number
  /** The same for all parts of one file. */
  job?: string
}

/** What the usage pages show. */
export function recordUsage(database: Queries, userId: string, { kind, seconds = 0, words = 0, job }: Usage) {
  return database.query(
    'insert into usage_stats (user_id, kind, seconds, word_count, job) values ($1, $2, $3, $4, $5)',
    [userId, kind, seconds, Math.round(words), job],
  )
}

export const countWords = (text: string) => text.split(/\s+/).filter(Boolean).length
