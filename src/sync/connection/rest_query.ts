/*
 * Collects the parts of a table request in one mutable object and hands them to a client. Chained
 * calls note the mode, values, filters and options; awaiting the query calls then, where #send
 * picks the client's method by mode and withRows reduces the answer to a list of rows. An upsert
 * or insert skips all this and goes to the client at the call itself. Since the chained calls
 * return the same object, two chains begun from one query share their filters.
 */
import { isPlainObject, type PlainRecord } from '../../domain/index.js'
import type { RestQuery } from '../../store/repositories/rest_datasource.js'
import { inFilter } from './rest_request.js'
import type { Filters, QueryResult, RestResult } from './types.js'

interface TableClient {
  select(table: string, query: RestQuery): Promise<RestResult>
  upsert(table: string, rows: object, onConflict?: string): Promise<RestResult>
  update(table: string, values: object, filters: Filters, select?: string): Promise<RestResult>
  delete(table: string, filters: Filters, select?: string): Promise<RestResult>
}

/** A request to one table, put together by chained calls. It is sent when it is awaited, not before. */
export class RestTableQuery implements PromiseLike<QueryResult> {
  #mode: 'select' | 'update' | 'delete' = 'select'
  #updateValues: object = {}
  readonly #query: RestQuery & { filters: Filters } = { filters: {} }

  /**
   * Each of these stores its operator and value as text under the column: eq('id', 5) sets
   * filters.id to "eq.5".
   */
  readonly eq = this.#comparison('eq')
  readonly neq = this.#comparison('neq')
  readonly gt = this.#comparison('gt')
  readonly gte = this.#comparison('gte')
  readonly lt = this.#comparison('lt')
  readonly lte = this.#comparison('lte')
  readonly is = this.#comparison('is')

  constructor(
    readonly client: TableClient,
    readonly table: string,
  ) {}

  /**
   * Leaves the mode alone, so after update() or delete() the fields go along with that request
   * instead of starting a read.
   */
  select(fields = '*'): this {
    return this.#with({ select: fields })
  }

  order(column: string, { ascending = true, nullsFirst = false } = {}): this {
    // A descending order with nulls first on "at" becomes "at.desc.nullsfirst". A second call
    // replaces the first.
    return this.#with({ order: `${column}.${ascending ? 'asc' : 'desc'}${nullsFirst ? '.nullsfirst' : ''}` })
  }

  limit(limit: number): this {
    return this.#with({ limit })
  }

  range(from: number, to: number): this {
    // Both ends are included: range(20, 29) gives offset 20 and limit 10. A reversed range such as
    // 5 to 3 gives limit 0, not a negative one.
    return this.#with({ offset: from, limit: Math.max(0, to - from + 1) })
  }

  in(column: string, values: readonly unknown[]): this {
    return this.#filter(column, inFilter(values))
  }

  update(values: object): this {
    this.#mode = 'update'
    this.#updateValues = values
    return this
  }

  delete(): this {
    this.#mode = 'delete'
    return this
  }

  insert(rows: object): Promise<QueryResult> {
    return this.upsert(rows)
  }

  /**
   * Sends at once, without the filters or options collected so far.
   */
  async upsert(rows: object, { onConflict = '' } = {}): Promise<QueryResult> {
    return withRows(await this.client.upsert(this.table, rows, onConflict))
  }

  /** The first row; no row is no error. */
  async maybeSingle(): Promise<QueryResult<PlainRecord>> {
    // Awaiting the query itself sends it, and any earlier limit is replaced by 1. After a failure
    // data is null as well, so only error tells that from an empty answer.
    const result = await this.limit(1)
    return { ...result, data: result.data?.[0] ?? null }
  }

  single(): Promise<QueryResult<PlainRecord>> {
    return this.maybeSingle()
  }

  // biome-ignore lint/suspicious/noThenProperty: awaiting the query is what sends it
  then<Value = QueryResult, Fallback = never>(
    onAnswer?: ((result: QueryResult) => Value | PromiseLike<Value>) | null,
    onFailure?: ((reason: unknown) => Fallback | PromiseLike<Fallback>) | null,
  ): Promise<Value | Fallback> {
    // Nothing is remembered between calls, so awaiting the same query twice sends it twice.
    return this.#send().then(withRows).then(onAnswer, onFailure)
  }

  catch<Fallback>(onFailure: (reason: unknown) => Fallback | PromiseLike<Fallback>): Promise<QueryResult | Fallback> {
    // Goes through then, so catch and finally send the request as well. Calling one of them on a
    // query that is also awaited makes a second request.
    return this.then(null, onFailure)
  }

  finally(onEnd: () => void): Promise<QueryResult> {
    return this.then().finally(onEnd)
  }

  #send(): Promise<RestResult> {
    const { filters, select } = this.#query
    if (this.#mode === 'update') return this.client.update(this.table, this.#updateValues, filters, select)
    if (this.#mode === 'delete') return this.client.delete(this.table, filters, select)
    return this.client.select(this.table, this.#query)
  }

  #comparison(operator: string): (column: string, value: unknown) => this {
    return (column, value) => this.#filter(column, `${operator}.${String(value)}`)
  }

  /** A column has one filter: a later one replaces the earlier. */
  #filter(column: string, filter: string): this {
    this.#query.filters[column] = filter
    return this
  }

  #with(parts: RestQuery): this {
    Object.assign(this.#query, parts)
    return this
  }
}

/**
 * Entries that are not plain objects are dropped, and an answer that is no list becomes null.
 * Status and error pass through unchanged.
 */
function withRows(result: RestResult): QueryResult {
  return { ...result, data: Array.isArray(result.data) ? result.data.filter(isPlainObject) : null }
}
