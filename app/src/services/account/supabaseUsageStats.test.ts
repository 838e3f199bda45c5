/*
 * Runs the usage reads and writes against a test backend whose tables are seeded directly. Setup
 * creates two accounts, inserts usage for both and saves a session for Ada only, so Grace's row is
 * there to show up if a query forgets its account filter. The tests share that one seeding, and
 * the expected counts follow from it.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { createAccount, createSession, type TestAccount } from '../../../testing/accounts'
import { openTestDevice, startTestBackend, type TestBackend } from '../../../testing/testBackend'

let servers: TestBackend
let ada: TestAccount
let usage: typeof import('./supabase')

beforeAll(async () => {
  servers = await startTestBackend()
  ada = await createAccount(servers)
  const grace = await createAccount(servers, 'grace@example.com')
  const seed = (account: TestAccount, kind: string, days: number) =>
    servers.backend.database.query(
      `insert into usage_stats (user_id, kind, seconds, word_count, created_at)
       select $1, $2, 120, 10, now() - day * interval '24 hours' from generate_series(0, $3::int - 1) day`,
      [account.id, kind, days],
    )
  // Each row is 120 seconds, one per 24 hours going back from now, so Ada has 1100 days of
  // dictation and a single file today.
  await Promise.all([seed(ada, 'dictation', 1100), seed(ada, 'file', 1), seed(grace, 'dictation', 1)])
  openTestDevice(servers).kept.session = await createSession(servers, ada)
  usage = await import('./supabase')
})

afterAll(async () => {
  vi.unstubAllGlobals()
  await servers.stop()
})

it("counts file minutes in a day's minutes, and nobody else's usage", async () => {
  const { summary } = await usage.getDailyUsageSummary(35, { userId: ada.id })
  // Local midnight may fall on the previous or next UTC day.
  expect(Math.abs((summary?.length ?? 0) - 35)).toBeLessThanOrEqual(1)
  // Today has 120 seconds of dictation and 120 of a file: 2 + 2 = 4 minutes.
  expect(summary?.at(-1)).toMatchObject({ minutes_today: 4, file_minutes_today: 2, files_today: 1 })
})

it("refuses to return another account's usage", async () => {
  const answer = await usage.getDailyUsageSummary(35, { userId: 'somebody-else' })
  expect(answer).toMatchObject({ summary: null, error: { message: 'Usage account changed' } })
})

it('reads more days than fit in one response', async () => {
  expect((await usage.getDailyUsageSummaryV2()).summary).toHaveLength(1100)
})

it('reads the individual records of recent days', async () => {
  // Two rows date from the moment of seeding and one from 24 hours earlier. The row from 48 hours
  // earlier is already just past the limit.
  expect((await usage.getUsageStats(2)).stats).toHaveLength(3)
})

it('keeps one row of figures for each local day', async () => {
  await usage.upsertDailyUserStats(new Date(2026, 0, 4), 1, 1)
  await usage.upsertDailyUserStats(new Date(2026, 0, 5, 0, 30), 10, 1)
  // The same local day as the call before, at its other end, so this replaces 10 with 20 instead
  // of adding a row.
  await usage.upsertDailyUserStats(new Date(2026, 0, 5, 23, 30), 20, 2)
  const { stats } = await usage.getDailyUserStats(new Date(2026, 0, 5))
  expect(stats).toMatchObject([{ date: '2026-01-05', words_today: 20 }])
})
