import type { Queries } from '../backend/database'

type Refusal = { status: 404 | 409; code: string }

/** Each live speech session is reserved once and settled once, by its own account. */
export function createLedger(database: Queries) {
  /** Updates the session if the condition still holds; otherwise returns the reason. */
  async function change(userId: string, id: string, changes: string, condition: string, values: unknown[] = []) {
    const mine = 'id::text = $1 and user_id = $2'
    const changed = await database.query(
      `update live_sessions set ${changes} where ${mine} and settled_at is null and ${condition}`,
      [id, userId, ...values],
    )
    if (changed.affectedRows) return
    const { rows } = await database.query<{ settled: boolean }>(
      `select settled_at is not null as settled from live_sessions where ${mine}`,
      [id, userId],
    )
    if (!rows[0]) return { status: 404, code: 'live-session-unknown' } satisfies Refusal
    return {
      status: 409,
      code: rows[0].settled ? 'live-session-settled' : 'live-session-reservation',
    } satisfies Refusal
  }

  return {
    async open(userId: string) {
      const { rows } = await database.query<{ id: string }>(
        'insert into live_sessions (user_id) values ($1) returning id',
        [userId],
      )
      return (rows[0] as { id: string }).id
    },
    reserve: (userId: string, id: string) => change(userId, id, 'reserved_at = now()', 'reserved_at is null'),
    finish: (userId: string, id: string, details: object) =>
      change(userId, id, "settled_at = now(), outcome = 'finished', details = $3", 'reserved_at is not null', [
        details,
      ]),
    // A run can end before its socket opens, so no reservation is required.
    cancel: (userId: string, id: string, details: object) =>
      change(userId, id, "settled_at = now(), outcome = 'cancelled', details = $3", 'true', [details]),
  }
}
