import type { Caller, TokenIssuer } from '../accounts/tokens.js'
import type { Database, Work } from './database.js'

export type EndpointName = 'primary' | 'mirror'

/** A written row, as the realtime channels tell it. */
export interface Change {
  table: string
  type: 'INSERT' | 'UPDATE' | 'DELETE'
  record: Record<string, unknown> | null
  old_record: Record<string, unknown> | null
}

/** One backend address: its own dialect of the tables, its own rows and its own tokens. */
export class Endpoint {
  onChanges: (changes: Change[]) => void = () => {}

  constructor(
    readonly name: EndpointName,
    readonly tokens: TokenIssuer,
    private readonly database: Database,
  ) {}

  /** Runs a request in one transaction, with no more rights than its caller has. */
  runAs<T>({ role, storeId }: Caller, work: Work<T>): Promise<T> {
    return this.transact(role, storeId, work)
  }

  /** Runs the server's own statements, which see every row. */
  run<T>(work: Work<T>): Promise<T> {
    return this.transact('none', '', work)
  }

  private async transact<T>(role: string, storeId: string, work: Work<T>): Promise<T> {
    const { result, changes } = await this.database.transaction(async (tx) => {
      await tx.query(
        `select set_config('search_path', $1, true), set_config('role', $2, true),
           set_config('request.store_id', $3, true)`,
        [this.name, role, storeId],
      )
      const result = await work(tx)
      await tx.exec('set local role none')
      const { rows } = await tx.query<{ change: Change }>(
        'with told as (delete from internal.changes returning id, change) select change from told order by id',
      )
      return { result, changes: rows.map((row) => row.change) }
    })
    if (changes.length > 0) this.onChanges(changes)
    return result
  }
}
