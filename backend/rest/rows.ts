/*
 * Turns a REST request for a table into one SQL statement and runs it in the transaction it is
 * given. Table and Query supply the pieces of SQL, and the body is bound through the query, to
 * travel beside the statement in query.values. Postgres builds the JSON of the answer itself, so
 * rows pass through here as text.
 */
import type { Transaction } from '@electric-sql/pglite'
import { jsonText, type Reply, type Request } from '../http/http.js'
import { asRecord, parseJson } from '../http/json.js'
import { ApiError } from './api_error.js'
import { Table } from './catalogue.js'
import { Query } from './query.js'

type RowsRequest = Pick<Request, 'method' | 'query' | 'headers' | 'body'>

/** Answers a request for the rows of a table. */
export async function answerRows(tx: Transaction, tableName: string, request: RowsRequest): Promise<Reply> {
  const table = await Table.find(tx, tableName)
  const query = new Query(table, request.query)
  switch (request.method) {
    case 'GET':
      return jsonText(200, await readRows(tx, table, query))
    case 'POST':
      // The statement is built before writeRows starts, so a faulty body throws before any row is
      // written.
      return writeRows(tx, request, query, 201, insertStatement(table, query, request))
    case 'PATCH':
      return writeRows(tx, request, query, 200, updateStatement(table, query, request))
    case 'DELETE':
      return writeRows(tx, request, query, 200, `delete from ${table.sql} ${query.where()}`)
    default:
      throw new ApiError(405, 'PGRST117', `Unsupported HTTP method: ${request.method}`)
  }
}

/** Writes rows of the server's own, as a client would. */
export async function saveRows(tx: Transaction, tableName: string, rows: object[]): Promise<void> {
  // The merge makes a second save of the same rows an update. No representation is asked for, so
  // nothing is read back. An empty list throws the 400 of bodyColumns.
  await answerRows(tx, tableName, {
    method: 'POST',
    query: new URLSearchParams(),
    headers: { prefer: 'resolution=merge-duplicates' },
    body: JSON.stringify(rows),
  })
}

function readRows(tx: Transaction, table: Table, query: Query): Promise<string> {
  const rows = `select ${query.columns} from ${table.sql} ${query.where()} ${query.order} ${query.page()}`
  // json_agg gives null for no rows, hence the coalesce to '[]'. The cast to text keeps the driver
  // from parsing JSON that would only be written out again.
  return readJson(tx, `select coalesce(json_agg(found), '[]')::text as json from (${rows}) found`, query)
}

async function writeRows(
  tx: Transaction,
  { headers }: RowsRequest,
  query: Query,
  status: 200 | 201,
  statement: string,
): Promise<Reply> {
  if (!prefers(headers, 'return=representation')) {
    await tx.query(statement, query.values)
    // Without rows to return a POST answers 201, while PATCH and DELETE, which came in with 200,
    // answer 204.
    return { status: status === 201 ? 201 : 204 }
  }
  const written = `with written as (${statement} returning ${query.columns})
    select coalesce(json_agg(written), '[]')::text as json from written`
  return jsonText(status, await readJson(tx, written, query))
}

async function readJson(tx: Transaction, statement: string, { values }: Query): Promise<string> {
  const { rows } = await tx.query<{ json: string }>(statement, values)
  return rows[0]?.json ?? '[]'
}

/** Only the columns that the body brings are written: the others keep their values, or start with their defaults. */
function insertStatement(table: Table, query: Query, { headers, body }: RowsRequest): string {
  const rows = parseJson(body)
  // json_populate_recordset takes an array, so a single object is wrapped as text: {"id":"P1"}
  // becomes [{"id":"P1"}].
  const [list, text] = Array.isArray(rows) ? [rows, body] : [[rows], `[${body}]`]
  const columns = bodyColumns(table, list)
  const source = `json_populate_recordset(null::${table.sql}, ${query.bind(text)}::json)`
  const insert = `insert into ${table.sql} (${columns.join(', ')}) select ${columns.join(', ')} from ${source}`
  if (!prefers(headers, 'resolution=merge-duplicates')) return insert
  // Postgres refuses an upsert that meets the same key twice in one statement, so a merging body
  // must not repeat a conflict key.
  const changes = columns.map((column) => `${column} = excluded.${column}`)
  return `${insert} on conflict (${query.conflictKey.join(', ')}) do update set ${changes.join(', ')}`
}

function updateStatement(table: Table, query: Query, { body }: RowsRequest): string {
  const columns = bodyColumns(table, [parseJson(body)]).join(', ')
  const source = `json_populate_record(null::${table.sql}, ${query.bind(body)}::json)`
  return `update ${table.sql} set (${columns}) = (select ${columns} from ${source}) ${query.where()}`
}

function bodyColumns(table: Table, rows: unknown[]): string[] {
  // Keys are sorted, so {id, name} and {name, id} count as equal. Rows with different keys are
  // refused, because a key missing from one row would be filled with null there. An empty list
  // leaves names at [] and gets the same 400 as {}.
  const [names = [], ...others] = rows.map((row) => Object.keys(asRecord(row)).sort())
  if (names.length === 0) throw new ApiError(400, 'PGRST102', 'Empty or invalid json')
  if (others.some((keys) => keys.join() !== names.join())) {
    throw new ApiError(400, 'PGRST102', 'All object keys must match')
  }
  return names.map((name) => table.bodyColumn(name))
}

function prefers({ prefer = '' }: RowsRequest['headers'], preference: string): boolean {
  return String(prefer).includes(preference)
}
