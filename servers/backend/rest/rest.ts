/*
 * Answers requests for tables and procedures by turning each into one SQL statement and running it
 * with the caller's claims. Both routes go through `run`, which converts database errors to
 * `RestError`, and `onError` writes those as JSON. Postgres also builds the response body as JSON
 * text, so the rows are passed on without being parsed here.
 */
import { Hono } from 'hono'
import type { Claims } from '../auth/tokens'
import { asCaller, type Database } from '../database'
import { fromPostgres, RestError } from './errors'
import { type Bind, selected } from './filters'
import type { Schema } from './schema'
import { callOf, statementFor } from './statements'

/** Tables and procedures over HTTP. Postgres enforces the caller's privileges. */
export function restRoutes(database: Database, schema: Schema) {
  async function run<Row>(claims: Claims, statement: string, values: unknown[], check?: (rows: Row[]) => void) {
    try {
      return await asCaller(database, claims, async (transaction) => {
        const { rows } = await transaction.query<Row>(statement, values)
        check?.(rows)
        return rows
      })
    } catch (error) {
      // A `RestError` comes from `check` and already carries its status. `fromPostgres` converts
      // the rest, but rethrows an error that has no code.
      throw error instanceof RestError ? error : fromPostgres(error, claims.role)
    }
  }

  return new Hono<{ Variables: { claims: Claims } }>()
    .onError((error, c) => {
      if (!(error instanceof RestError)) throw error
      const { status, code, details, hint, message } = error
      return c.json({ code, details, hint, message }, status)
    })

    .post('/rpc/:name', async (c) => {
      const values = await c.req.json()
      const given = Object.keys(values)
      const procedure = schema.procedure(c.req.param('name'), given)
      const rows = await run<{ body: string | null }>(
        c.get('claims'),
        callOf(procedure, given),
        given.length ? [JSON.stringify(values)] : [],
      )
      // `to_json` of a null result is itself null and not the JSON word, so the word is filled in
      // here.
      return procedure.returnsNothing ? c.body(null, 204) : answer(rows[0]?.body ?? 'null')
    })

    .all('/:table', async (c) => {
      const table = schema.table(c.req.param('table'))
      const { method } = c.req
      const query = new URL(c.req.url).searchParams
      const prefer = c.req.header('Prefer') ?? ''
      const values: unknown[] = []
      // `push` returns the new length, which is also the number of the placeholder: the first
      // value becomes `$1`.
      const bind: Bind = (value) => `$${values.push(value)}`

      // This call fills `values` through `bind`, so it has to come before `values` is handed to
      // `run`.
      const statement = statementFor(table, { method, query, prefer, body: await c.req.text() }, bind)
      const created = method === 'POST'
      // Without this preference a write runs without `returning`, and the reply has no body.
      if (method !== 'GET' && !prefer.includes('return=representation')) {
        await run(c.get('claims'), statement, values)
        return c.body(null, created ? 201 : 204)
      }

      const wantsOne = c.req.header('Accept')?.includes('vnd.pgrst.object')
      // `#>> '{}'` reads the whole JSON value as text, so that `body` arrives as a string. If one
      // row is wanted, `-> 0` first reduces `[{"id":1}]` to `{"id":1}`.
      const rows = await run<{ body: string; count: number }>(
        c.get('claims'),
        `with found as (${statement}${method === 'GET' ? '' : ' returning *'})
         select coalesce(json_agg(answer), '[]')${wantsOne ? ' -> 0' : ''} #>> '{}' as body, count(*)::int as count
         from (select ${selected(table, query)} from found) as answer`,
        values,
        // Inside the transaction, so that changing two rows is rolled back when one was expected.
        ([result]) => {
          // The aggregate returns a row even when nothing was found, so the count is then 0 and
          // the request fails just as it does with two rows.
          if (!wantsOne || result?.count === 1) return
          const details = `The result contains ${result?.count} rows`
          throw new RestError(406, 'PGRST116', 'Cannot coerce the result to a single JSON object', details)
        },
      )
      return answer(rows[0]?.body ?? '[]', created ? 201 : 200)
    })
}

// Postgres has already serialised the JSON.
const answer = (json: string, status = 200) =>
  new Response(json, { status, headers: { 'Content-Type': 'application/json; charset=utf-8' } })
