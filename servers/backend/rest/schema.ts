/*
 * Reads the tables, views and functions of the `public` schema from Postgres's catalogue and
 * offers lookups that throw a `RestError` for unknown names. The maps are filled once per call of
 * `readSchema`, so a table created later is not found until it is called again. `column` and
 * `identifier` turn names that passed these lookups into quoted SQL.
 */
import type { Database } from '../database'
import { RestError } from './errors'

export interface Table {
  name: string
  /** Type by column. */
  columns: Map<string, string>
  /**
   * In the order of the table's columns, and empty for a view or a table without a primary key.
   */
  primaryKey: string[]
}

export interface Procedure {
  name: string
  /** Type by argument. */
  arguments: Map<string, string>
  returnsNothing: boolean
}

export type Schema = Awaited<ReturnType<typeof readSchema>>

/** The tables and procedures a request may use. SQL identifiers always come from here, never from the request. */
export async function readSchema(database: Database) {
  const tables = new Map<string, Table>()
  // System columns have negative numbers, and dropped columns keep their catalogue row, so both
  // are excluded. Without a primary key the join finds no index, and `coalesce` turns the
  // resulting null into false.
  const columns = await database.query<{ table: string; column: string; type: string; isKey: boolean }>(`
    select relname as table, attname as column, format_type(atttypid, atttypmod) as type,
      coalesce(attnum = any(indkey), false) as "isKey"
    from pg_attribute join pg_class on pg_class.oid = attrelid left join pg_index on indrelid = attrelid and indisprimary
    where relnamespace = 'public'::regnamespace and relkind in ('r', 'v') and attnum > 0 and not attisdropped
    order by relname, attnum`)
  for (const { table: name, column, type, isKey } of columns.rows) {
    // There is one row per column: the first creates the table's entry, and later ones add to it.
    const table: Table = tables.get(name) ?? { name, columns: new Map(), primaryKey: [] }
    tables.set(name, table)
    table.columns.set(column, type)
    if (isKey) table.primaryKey.push(column)
  }

  const procedures = new Map<string, Procedure>()
  const found = await database.query<{ name: string; names: string[]; types: string[]; returnsNothing: boolean }>(`
    select proname as name, coalesce(proargnames, '{}') as names, prorettype = 'void'::regtype as "returnsNothing",
      array(select format_type(type, null) from unnest(proargtypes) with ordinality as a (type, n) order by n) as types
    from pg_proc where pronamespace = 'public'::regnamespace and prokind = 'f'`)
  for (const { name, names, types, returnsNothing } of found.rows) {
    // Names and types are paired by position. `proargtypes` covers input arguments only, so names
    // beyond its length are ignored.
    procedures.set(name, { name, returnsNothing, arguments: new Map(types.map((type, i) => [names[i] ?? '', type])) })
  }

  return {
    table(name: string) {
      const table = tables.get(name)
      if (!table) throw new RestError(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`)
      return table
    },
    procedure(name: string, given: string[]) {
      const procedure = procedures.get(name)
      // Arguments that the request leaves out pass this check, and Postgres then applies their
      // defaults or rejects the call.
      if (procedure && given.every((argument) => procedure.arguments.has(argument))) return procedure
      const signature = `public.${name}(${given.join(', ')})`
      throw new RestError(404, 'PGRST202', `Could not find the function ${signature} in the schema cache`)
    },
  }
}

export function column(table: Table, name: string) {
  const type = table.columns.get(name)
  if (!type) throw new RestError(400, '42703', `column ${table.name}.${name} does not exist`)
  return { sql: identifier(name), type }
}

/**
 * Doubling the quotes keeps the name a single identifier: `a"b` becomes `"a""b"`. Quoting also
 * preserves upper case.
 */
export const identifier = (name: string) => `"${name.replaceAll('"', '""')}"`
