/*
 * Inserts usage records for a test account straight into the backend's database, filling in
 * defaults first.
 */
import type { Servers } from '../../servers/start'
import type { TestAccount } from './accounts'

interface SeededUsage {
  kind?: 'dictation' | 'file' | 'prompt'
  minutes?: number
  words?: number
  /** Defaults to now. */
  at?: Date | number
}

/** Adds to what the backend has counted for an account. */
export async function seedCloudUsage({ backend }: Servers, account: TestAccount, ...records: SeededUsage[]) {
  // The figures come after the defaults to override them, so an explicit `undefined` would
  // displace a default too.
  const rows = records.map(({ at = Date.now(), ...figures }) => ({
    kind: 'dictation',
    minutes: 0,
    words: 0,
    ...figures,
    at: new Date(at),
  }))
  // One statement inserts all the records; 1.5 minutes are stored as 90 seconds.
  await backend.database.query(
    `insert into usage_stats (user_id, kind, seconds, word_count, created_at)
     select $1, kind, minutes * 60, words, at
     from jsonb_to_recordset($2) as seeded (kind text, minutes numeric, words integer, at timestamptz)`,
    [account.id, rows],
  )
}
