/*
 * Turns the query string of a table request into parts of a SQL statement: conditions, selected
 * columns, order and page. Column names go through `column`, which throws for an unknown one and
 * quotes the others. Filter values are bound as parameters, apart from the three fixed words that
 * `is` accepts.
 */
import { RestError } from './errors'
import { column, type Table } from './schema'

/** Binds a value as a statement parameter and returns its placeholder. */
export type Bind = (value: unknown) => string

const comparisons = new Map([
  ['eq', '='],
  ['neq', '<>'],
  ['gt', '>'],
  ['gte', '>='],
  ['lt', '<'],
  ['lte', '<='],
])
/**
 * Any parameter that is not listed here is read as a column to filter by.
 */
const notFilters = new Set(['select', 'order', 'limit', 'offset', 'columns', 'on_conflict'])
// Supabase's row limit, so that a caller that forgets to paginate fails here too.
const mostRows = 1000

/** The `where` clause for a query such as `id=eq.5&day=gte.2026-01-01`, or an empty string. */
export function where(table: Table, query: URLSearchParams, bind: Bind) {
  const conditions = [...query].filter(([name]) => !notFilters.has(name))
  return conditions.length
    ? `where ${conditions.map(([name, test]) => condition(table, name, test, bind)).join(' and ')}`
    : ''
}

function condition(table: Table, name: string, test: string, bind: Bind) {
  const { sql, type } = column(table, name)
  // `not.in.(1,2)` splits into `not.`, `in` and `(1,2)`. If nothing matches, the operator stays
  // empty and the request ends at the error below.
  const [, not, operator = '', value = ''] = /^(not\.)?(\w+)\.(.*)$/s.exec(test) ?? []
  const negated = not ? 'not ' : ''
  // Each value is sent as text and converted by Postgres, so `5` for an integer column becomes
  // `cast($1::text as integer)`.
  const bound = (text: string) => `cast(${bind(text)}::text as ${type})`
  const comparison = comparisons.get(operator)
  if (comparison) return `${negated}${sql} ${comparison} ${bound(value)}`
  // An empty list becomes `in (null)`, which matches no row, because Postgres does not accept `in
  // ()`.
  if (operator === 'in') return `${negated}${sql} in (${listed(value).map(bound).join(', ') || 'null'})`
  if (operator === 'is' && ['null', 'true', 'false'].includes(value)) return `${negated}${sql} is ${value}`
  throw new RestError(400, 'PGRST100', `"failed to parse filter (${test})"`)
}

/** The values of `(1,2,"a,b")`. */
const listed = (list: string) =>
  [...list.replace(/^\(|\)$/g, '').matchAll(/"((?:[^"\\]|\\.)*)"|[^,]+/gs)].map(
    ([plain, quoted]) => quoted?.replace(/\\(.)/gs, '$1') ?? plain,
  )

export function selected(table: Table, query: URLSearchParams) {
  const names = query.get('select')?.split(',') ?? ['*']
  return names.map((name) => (name === '*' ? '*' : column(table, name).sql)).join(', ')
}

/** `order by … limit … offset …` */
export function page(table: Table, query: URLSearchParams, bind: Bind) {
  const order = query
    .get('order')
    ?.split(',')
    .map((part) => {
      const [name = '', ...words] = part.split('.')
      // `day.desc.nullslast` becomes `"day" desc nulls last`; without either word, Postgres's
      // default placement of nulls applies.
      const nulls = words.includes('nullsfirst') ? ' nulls first' : words.includes('nullslast') ? ' nulls last' : ''
      return `${column(table, name).sql}${words.includes('desc') ? ' desc' : ''}${nulls}`
    })
  // No limit gives 1000, 20 stays 20, and 5000 is lowered to 1000.
  const limit = Math.min(Number(query.get('limit') ?? mostRows), mostRows)
  return `${order ? `order by ${order.join(', ')}` : ''} limit ${bind(limit)} offset ${bind(Number(query.get('offset') ?? 0))}`
}
