import type { Transaction } from '@electric-sql/pglite'
import { ApiError } from './api_error.js'

interface Column {
  name: string
  in_key: boolean
  in_star: boolean
}

/** A table as the database has it now. Names of a request reach a statement only through here. */
export class Table {
  readonly sql: string

  private constructor(
    readonly name: string,
    private readonly columns: readonly Column[],
  ) {
    this.sql = quote(name)
  }

  static async find(tx: Transaction, name: string): Promise<Table> {
    const { rows } = await tx.query<Column>(
      `select attname as name, coalesce(attnum = any(indkey), false) as in_key,
         has_column_privilege(attrelid, attnum, 'select') or current_user = 'anon' as in_star
       from pg_attribute join pg_class on pg_class.oid = attrelid
         left join pg_index on indrelid = attrelid and indisprimary
       where relnamespace = current_schema()::text::regnamespace and relkind = 'r' and relname = $1
         and attnum > 0 and not attisdropped
       order by attnum`,
      [name],
    )
    if (rows.length > 0) return new Table(name, rows)
    throw new ApiError(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`)
  }

  get key(): string[] {
    return this.columns.filter((column) => column.in_key).map((column) => quote(column.name))
  }

  /** What `*` stands for: all that a store may read. An anonymous caller gets no such help and is refused. */
  get everyColumn(): string[] {
    return this.columns.filter((column) => column.in_star).map((column) => quote(column.name))
  }

  /** A column that a query names. */
  column(name: string): string {
    if (this.has(name)) return quote(name)
    throw new ApiError(400, '42703', `column ${this.name}.${name} does not exist`)
  }

  /** A column that a row of the body brings. */
  bodyColumn(name: string): string {
    if (this.has(name)) return quote(name)
    throw new ApiError(400, 'PGRST204', `Could not find the '${name}' column of '${this.name}' in the schema cache`)
  }

  private has(name: string): boolean {
    return this.columns.some((column) => column.name === name)
  }
}

function quote(name: string): string {
  return `"${name.replaceAll('"', '""')}"`
}
