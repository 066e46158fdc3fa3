import { isPlainObject } from '../../domain/index.js'
import type { RestQuery } from '../../store/repositories/rest_datasource.js'
import type { Filters } from './types.js'

/** A request before it is known which endpoint gets it. */
export interface RestRequest {
  method: 'GET' | 'POST' | 'PATCH' | 'DELETE'
  /** What follows "/rest/v1/". */
  path: string
  headers: Record<string, string>
  body?: unknown
  /** How an error text begins. */
  label: string
  /** How many rows the answer has at least; an upsert brings back those that it has stored. */
  expectedRows?: number
}

const SENDS_JSON = { 'Content-Type': 'application/json' }
const ACCEPTS_JSON = { Accept: 'application/json' }
const RETURNS_ROWS = { Prefer: 'return=representation' }

export function rpcRequest(name: string, body: object): RestRequest {
  return {
    method: 'POST',
    path: `rpc/${name}`,
    headers: { ...SENDS_JSON, ...RETURNS_ROWS },
    body,
    label: `RPC ${name}`,
  }
}

export function selectRequest(table: string, { select, order, limit, offset, filters }: RestQuery): RestRequest {
  const query = queryText([
    ...Object.entries({ select: select || '*', order: order || undefined, limit, offset }),
    ...Object.entries(filters ?? {}),
  ])
  return { method: 'GET', path: table + query, headers: ACCEPTS_JSON, label: `Select on ${table}` }
}

export function upsertRequest(table: string, rows: object, onConflict = '', select = ''): RestRequest {
  const body = Array.isArray(rows) ? dedupeRowsByConflictKeys(rows, onConflict) : rows
  return {
    method: 'POST',
    path:
      table +
      queryText([
        ['on_conflict', onConflict || undefined],
        ['select', select || undefined],
      ]),
    headers: { ...SENDS_JSON, Prefer: 'resolution=merge-duplicates,return=representation' },
    body,
    label: `Upsert on ${table}`,
    expectedRows: Array.isArray(body) ? body.length : 1,
  }
}

export function updateRequest(table: string, values: object, filters: Filters, select?: string): RestRequest {
  return {
    method: 'PATCH',
    path: mutationPath(table, filters, select),
    headers: { ...SENDS_JSON, ...RETURNS_ROWS },
    body: isPlainObject(values) ? values : {},
    label: `Update on ${table}`,
  }
}

export function deleteRequest(table: string, filters: Filters, select?: string): RestRequest {
  const headers = { ...ACCEPTS_JSON, ...RETURNS_ROWS }
  return { method: 'DELETE', path: mutationPath(table, filters, select), headers, label: `Delete on ${table}` }
}

export function mutationPath(table: string, filters: Filters, select?: string): string {
  return table + queryText([...Object.entries(filters), ['select', select || undefined]])
}

/** The last row of each key, in the list's order: the backend refuses a batch that names a key twice. */
export function dedupeRowsByConflictKeys<Row>(rows: readonly Row[], onConflict = ''): Row[] {
  const columns = onConflict.split(',').flatMap((column) => column.trim() || [])
  if (columns.length === 0) return [...rows]
  const lastOfKey = new Map<string, Row>()
  for (const row of rows) {
    if (!isPlainObject(row)) continue
    const key = columns.map((column) => String(row[column] ?? '')).join('::')
    lastOfKey.delete(key)
    lastOfKey.set(key, row)
  }
  return [...lastOfKey.values()]
}

/** A literal of a filter's list, whatever it contains. */
export function quoteFilterValue(value: unknown): string {
  return `"${String(value).replace(/["\\]/g, '\\$&')}"`
}

/** The filter for one of the values. Only those are quoted that would be read as syntax. */
export function inFilter(values: readonly unknown[]): string {
  const literals = values.map((value) => (/[,()"\\\s]/.test(String(value)) ? quoteFilterValue(value) : String(value)))
  return `in.(${literals.join(',')})`
}

function queryText(parameters: [name: string, value: string | number | undefined][]): string {
  const given = parameters.flatMap(([name, value]) =>
    value === undefined ? [] : `${encodeURIComponent(name)}=${encodeURIComponent(value)}`,
  )
  return given.length === 0 ? '' : `?${given.join('&')}`
}
