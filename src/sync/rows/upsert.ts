import type { PlainRecord } from '../../domain/index.js'
import type { SupabaseClient } from '../connection/rest_client.js'
import type { RestResult } from '../connection/types.js'
import { getMissingColumnName, isMissingTableError, isRowRefusal } from './backend_errors.js'

const MOST_RETRIES = 7
const KEY_COLUMNS = ['', 'id', 'store_id']

/** Where records go, and the rows that they make in each dialect. */
export interface RowTarget<Item> {
  table: string
  rows(records: readonly Item[], isMirror: boolean): PlainRecord[]
  conflictKeys?: string
}

export interface UpsertResult extends Pick<RestResult, 'error' | 'status' | 'isMirror'> {
  isMissingTable: boolean
}

export interface Delivery<Item> extends UpsertResult {
  records: readonly Item[]
}

export function isCloudMirrorTarget(client: SupabaseClient): boolean {
  return client.getActiveConfig().isMirror
}

/** Sends the rows again in the other dialect when the endpoint has changed, and without a column that it lacks. */
export async function upsertWithSchemaFallback<Item>(
  client: SupabaseClient,
  { table, rows: rowsOf, conflictKeys = 'id' }: RowTarget<Item>,
  records: readonly Item[],
): Promise<UpsertResult> {
  let isForMirror = isCloudMirrorTarget(client)
  if (records.length === 0) return { error: null, status: 200, isMirror: isForMirror, isMissingTable: false }
  let rows = rowsOf(records, isForMirror)
  for (let retries = 0; ; retries++) {
    const { error, status, isMirror } = await client.upsert(table, rows, conflictKeys, conflictKeys)
    const result = { error, status, isMirror, isMissingTable: error !== null && isMissingTableError(error) }
    if (!error || status === 0 || retries === MOST_RETRIES) return result
    // Before any column is dropped: in the wrong dialect, a sale would arrive without its total.
    if (isMirror !== isForMirror) {
      isForMirror = isMirror
      rows = rowsOf(records, isMirror)
      continue
    }
    const column = getMissingColumnName(error) ?? ''
    if (result.isMissingTable || KEY_COLUMNS.includes(column) || !rows.some((row) => column in row)) return result
    rows = dropColumnFromRows(rows, column)
  }
}

export function dropColumnFromRows(rows: PlainRecord[], column: string): PlainRecord[] {
  return KEY_COLUMNS.includes(column) ? rows : rows.map(({ [column]: _dropped, ...row }) => row)
}

/** Upserts the records, and halves them for as long as a row is refused, so that it holds no other back. */
export async function deliver<Item>(
  client: SupabaseClient,
  target: RowTarget<Item>,
  records: readonly Item[],
): Promise<Delivery<Item>[]> {
  const result = await upsertWithSchemaFallback(client, target, records)
  if (records.length < 2 || !isRowRefusal(result.error)) return [{ ...result, records }]
  const middle = Math.ceil(records.length / 2)
  const first = await deliver(client, target, records.slice(0, middle))
  return [...first, ...(await deliver(client, target, records.slice(middle)))]
}
