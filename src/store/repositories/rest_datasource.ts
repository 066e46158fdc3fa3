/*
 * Reads and writes the rows of a store through a small client interface, and turns its results
 * into lists and booleans. The public methods pick a table and an order, then go through one
 * shared path for reading or one for writing. Both paths, and the change of stock, end in the same
 * check of the result, so a missing client and an error of the backend look alike to a caller.
 */
import { DATABASE_RPC, DATABASE_TABLES } from '../../domain/index.js'
import { lookup } from '../../globals.js'

export interface RestQuery {
  select?: string
  order?: string
  limit?: number
  offset?: number
  /** An operator and a value for each column, such as "eq.TOKO1". */
  filters?: Record<string, string>
}

export interface RestResult {
  data: unknown
  error?: unknown
}

/** What the datasource needs of the backend client; none of it raises. */
export interface RestClient {
  select(table: string, query: RestQuery): Promise<RestResult>
  upsert(table: string, rows: object, onConflict: string): Promise<RestResult>
  rpc(name: string, args: object): Promise<RestResult>
}

/** Rows of one store on the backend. A failure is an empty list or false. */
export class SupabaseDatasource {
  readonly #client: RestClient | undefined

  constructor(client?: RestClient) {
    this.#client = client
  }

  /**
   * Looked up at each use, so a global client that is set after this object was made is still
   * found. A client given to the constructor goes first.
   */
  get client(): RestClient | undefined {
    return this.#client ?? lookup('supabaseClient')
  }

  fetchProducts(storeId: string): Promise<unknown[]> {
    return this.#fetch(DATABASE_TABLES.PRODUCTS, storeId, { order: 'name.asc' })
  }

  fetchTransactions(storeId: string, limit = 100): Promise<unknown[]> {
    return this.#fetch(DATABASE_TABLES.TRANSACTIONS, storeId, { order: 'created_at.desc', limit })
  }

  fetchLpbRecords(storeId: string): Promise<unknown[]> {
    return this.#fetch(DATABASE_TABLES.LPB_RECORDS, storeId, { order: 'created_at.desc' })
  }

  fetchKlerkRecords(storeId: string): Promise<unknown[]> {
    return this.#fetch(DATABASE_TABLES.KLERK_RECORDS, storeId, { order: 'created_at.desc' })
  }

  pushTransaction(row: object): Promise<boolean> {
    return this.#push(DATABASE_TABLES.TRANSACTIONS, row)
  }

  pushLpbRecord(row: object): Promise<boolean> {
    return this.#push(DATABASE_TABLES.LPB_RECORDS, row)
  }

  pushKlerkRecord(row: object): Promise<boolean> {
    return this.#push(DATABASE_TABLES.KLERK_RECORDS, row)
  }

  /**
   * Sends the difference and not the resulting stock, so -5 takes five off whatever the backend
   * holds by then.
   */
  async applyStockDelta(storeId: string, productId: string, delta: number): Promise<boolean> {
    return succeeded(
      await this.client?.rpc(DATABASE_RPC.APPLY_STOCK_DELTA, {
        p_store_id: storeId,
        p_deltas: [{ id: productId, delta }],
      }),
    )
  }

  /**
   * The store filter is spread last and replaces any filters in the query. Without a client the
   * result is undefined, which gives an empty list, as does data that isn't an array.
   */
  async #fetch(table: string, storeId: string, query: RestQuery): Promise<unknown[]> {
    const result = await this.client?.select(table, { ...query, filters: { store_id: `eq.${storeId}` } })
    return succeeded(result) && Array.isArray(result.data) ? result.data : []
  }

  /**
   * The conflict column is the id, so pushing a row again updates it instead of adding a second
   * one.
   */
  async #push(table: string, row: object): Promise<boolean> {
    return succeeded(await this.client?.upsert(table, row, 'id'))
  }
}

export const supabaseDatasource = new SupabaseDatasource()

function succeeded(result: RestResult | undefined): result is RestResult {
  return result !== undefined && !result.error
}
