import { readFileSync } from 'node:fs'
import { PGlite, type Transaction, types } from '@electric-sql/pglite'
import type { Caller, TokenIssuer } from './tokens.js'

export type EndpointName = 'primary' | 'mirror'

/** A written row, as the realtime channels tell it. */
export interface Change {
  table: string
  type: 'INSERT' | 'UPDATE' | 'DELETE'
  record: Record<string, unknown> | null
  old_record: Record<string, unknown> | null
}

type Work<T> = (tx: Transaction) => Promise<T>

/** One backend address: a database of its own, with its dialect of the tables and its own tokens. */
export class Endpoint {
  onChanges: (changes: Change[]) => void = () => {}

  private constructor(
    readonly name: EndpointName,
    readonly tokens: TokenIssuer,
    private readonly database: PGlite,
  ) {}

  /** Without a folder the data lives in memory. */
  static async open(name: EndpointName, tokens: TokenIssuer, folder?: string): Promise<Endpoint> {
    // Parameters arrive as text and are read by the database; PGlite itself would refuse a boolean sent that way.
    const database = await PGlite.create({ ...(folder && { dataDir: folder }), serializers: { [types.BOOL]: String } })
    const endpoint = new Endpoint(name, tokens, database)
    const { rows } = await database.query("select 1 from pg_roles where rolname = 'store'")
    if (rows.length === 0) await endpoint.rebuild()
    return endpoint
  }

  /** Drops everything and makes the empty tables. */
  async rebuild(): Promise<void> {
    const parts = ['shared', this.name, 'rights']
    const schema = parts.map((part) => readFileSync(new URL(`schema/${part}.sql`, import.meta.url), 'utf8')).join('\n')
    await this.database.transaction((tx) => tx.exec(schema))
  }

  /** Runs one request in one transaction, with no more rights than its caller has. */
  runAs<T>({ role, storeId }: Caller, work: Work<T>): Promise<T> {
    return this.run(async (tx) => {
      await tx.query("select set_config('role', $1, true), set_config('request.store_id', $2, true)", [role, storeId])
      const result = await work(tx)
      await tx.exec('set local role none')
      return result
    })
  }

  /** Runs the server's own statements, which see every row. */
  async run<T>(work: Work<T>): Promise<T> {
    const [result, changes] = await this.database.transaction(async (tx) => {
      const result = await work(tx)
      const { rows } = await tx.query<{ change: Change }>(
        'with told as (delete from internal.changes returning id, change) select change from told order by id',
      )
      return [result, rows.map((row) => row.change)] as const
    })
    if (changes.length > 0) this.onChanges(changes)
    return result
  }

  close(): Promise<void> {
    return this.database.close()
  }
}
