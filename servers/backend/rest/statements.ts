/*
 * Builds the SQL text for table requests and procedure calls but runs none of it. Table and column
 * names are checked against the schema and quoted. The rows of a write travel as one JSON
 * parameter, which Postgres expands into columns of the table's own types.
 */
import { RestError } from './errors'
import { type Bind, page, where } from './filters'
import { column, identifier, type Procedure, type Table } from './schema'

export interface TableRequest {
  method: string
  query: URLSearchParams
  prefer: string
  body: string
}

/** The SQL statement for a request, without its `returning` clause. */
export function statementFor(table: Table, { method, query, prefer, body }: TableRequest, bind: Bind) {
  const name = `public.${identifier(table.name)}`
  // The filter is built first, so in an update with `id=eq.5` the 5 is `$1` and the body is `$2`.
  const filter = where(table, query, bind)
  switch (method) {
    case 'GET':
      return `select * from ${name} ${filter} ${page(table, query, bind)}`
    case 'POST':
      // Flattening lets the body be one object or an array of them; `insert` receives an array
      // either way.
      return insert(table, name, [JSON.parse(body)].flat(), query, prefer, bind)
    case 'PATCH': {
      const values = JSON.parse(body)
      const given = `(select * from json_populate_record(null::${name}, ${bind(body)}::json)) as given`
      // Only the columns named in the body are set. The populated record holds null for the
      // others, and assigning those would erase stored values.
      const changes = writable(table, values).map((column) => `${column} = (select ${column} from ${given})`)
      return `update ${name} set ${changes.join(', ')} ${required(filter, 'UPDATE')}`
    }
    case 'DELETE':
      return `delete from ${name} ${required(filter, 'DELETE')}`
    default:
      throw new RestError(405, 'PGRST117', `Unsupported HTTP method: ${method}`)
  }
}

function insert(table: Table, name: string, rows: object[], query: URLSearchParams, prefer: string, bind: Bind) {
  // The columns of all rows are combined: `[{"a":1},{"b":2}]` inserts `a` and `b`, with null where
  // a row lacks one. A column that no row names is left out and gets its default.
  const columns = writable(table, Object.assign({}, ...rows))
  const values = `select ${columns.join(', ')} from json_populate_recordset(null::${name}, ${bind(JSON.stringify(rows))}::json)`
  const statement = `insert into ${name} (${columns.join(', ')}) ${values}`
  // `resolution=merge-duplicates` yields `merge`, which updates the existing row; any other word
  // keeps that row as it is. Without a resolution, a duplicate key is an error.
  const [, resolution] = /resolution=(\w+)-duplicates/.exec(prefer) ?? []
  if (!resolution) return statement
  const key = query.get('on_conflict')?.split(',') ?? table.primaryKey
  const changes = columns.map((column) => `${column} = excluded.${column}`)
  return `${statement} on conflict (${key.map((part) => column(table, part).sql).join(', ')}) do ${
    resolution === 'merge' ? `update set ${changes.join(', ')}` : 'nothing'
  }`
}

function writable(table: Table, row: object) {
  return Object.keys(row).map((name) => {
    if (table.columns.has(name)) return identifier(name)
    throw new RestError(400, 'PGRST204', `Could not find the '${name}' column of '${table.name}' in the schema cache`)
  })
}

// Supabase rejects this too, so that a forgotten filter never empties a table.
function required(filter: string, statement: string) {
  if (!filter) throw new RestError(400, '21000', `${statement} requires a WHERE clause`)
  return filter
}

export function callOf({ name, arguments: types }: Procedure, given: string[]) {
  // Named arguments allow any order and let Postgres fill in defaults. For `day` of type `date`,
  // the call receives `"day" => given."day"`, and `given` declares `"day" date`. Without arguments
  // the statement has no `$1`, so the caller must then pass no values.
  const values = given.map((argument) => `${identifier(argument)} => given.${identifier(argument)}`)
  const columns = given.map((argument) => `${identifier(argument)} ${types.get(argument)}`)
  return `select to_json(public.${identifier(name)}(${values.join(', ')}))::text as body
    ${given.length ? `from json_to_record($1::json) as given (${columns.join(', ')})` : ''}`
}
