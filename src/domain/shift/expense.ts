/*
 * Reads expenses from app records and from stock movements, writes them as stock movements, and
 * adds them up. A row of type OPEX_EXPENSE is first renamed by `readMutationRow`, then
 * `normalizeExpenseRecord` fills it in and separates the tag from the typed note. Writing runs the
 * other way: normalise, then put amount, terminal and NIK into a tag in the note. The tag also
 * tells newer rows from older ones that hold JSON, so its form matters to reader and writer alike.
 */
import { formatLocalIsoDate, formatTimeIso, normalizeRecordDate } from '../base/dates.js'
import {
  buildRecord,
  filledText,
  firstPresent,
  parseJsonText,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  storeIdOf,
  toTrimmedText,
} from '../base/fields.js'
import { generateScopedDocumentId } from '../base/ids.js'
import { fieldsOf, type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { resolveCurrentStoreId } from '../base/store_identity.js'
import { resolveActiveTerminalSlot } from '../base/terminal.js'
import { isVoidedRecord } from '../base/voided.js'

/** The cashier's drawer, or the owner's own money, which never was in the drawer. */
export type FundingSource = 'DRAWER' | 'OWNER'

export interface ExpenseRecord {
  id: string
  storeId: string
  date: string
  time: string
  timestamp: string
  createdAt: string
  category: string
  amount: number
  source: FundingSource
  note: string
  cashier: string
  approver: string
  status: 'ACTIVE' | 'VOID'
  synced: boolean
  cashierNik?: string
  approverNik?: string
  shift?: string
  /** Names the shift whose closing has to count it. Missing on older records. */
  shiftOpenedAt?: string
  terminal?: string
  /**
   * Missing when the row had no such key, null when the key was there but blank.
   */
  klerkId?: string | null
  voidedAt?: string
  voidedBy?: string
  cloudSynced?: boolean
}

export interface ExpenseSummary {
  totalActive: number
  drawerTotal: number
  ownerTotal: number
  activeCount: number
  byCategory: Record<string, number>
}

/**
 * Not enforced: normalising keeps whatever category text it finds. "Lain-lain" is also the default
 * for a missing one.
 */
export const EXPENSE_CATEGORIES: readonly string[] = [
  'Plastik & Kertas Struk',
  'Listrik & Air',
  'Gaji & Uang Makan',
  'Sewa & Keamanan',
  'Transport & Parkir',
  'Perawatan Toko',
  'Lain-lain',
]

const NOTE_KEYS = ['note', 'notes', 'reason']
/**
 * Only these keys are taken from an older note. The amount isn't among them and comes from the
 * columns.
 */
const PAYLOAD_KEYS = ['category', 'source', 'note', 'status', 'approver', 'cashier']

/**
 * The parts are optional but their order is fixed, so `writeTaggedNote` has to write amount, slot
 * and NIK in this order.
 */
const TAG = /\[OPEX\|AMT=(\d+)(?:\|SLOT=([A-Z\d-]+))?(?:\|NIK=([^|\]]+))?\]/i
/**
 * Wider than `TAG`, so a tag that can't be read is still removed from the note. The global flag
 * suits `replace`; on `TAG` it would make `exec` remember its position between calls.
 */
const ANY_TAG = /\s*\[OPEX(?:\|[^\]]*)?\]/gi

export function normalizeExpenseRecord(row: unknown, storeId?: unknown): ExpenseRecord {
  const record = isExpenseMutation(row) ? readMutationRow(toPlainRecord(row)) : toPlainRecord(row)
  const store = resolveCurrentStoreId(storeIdOf(record, storeId))
  const timestamp = filledText(record, ['timestamp', 'createdAt', 'created_at'], new Date().toISOString())
  const taggedNote = presentText(record, NOTE_KEYS)
  // The tag is only a fallback: a terminal, NIK or amount found in the fields goes before it.
  const tag = readTag(taggedNote)
  const note = taggedNote.replace(ANY_TAG, '').trim()
  const terminal = presentText(record, ['terminal', 'terminalSlot', 'terminal_id'], tag.slot).toUpperCase()
  const approver = filledText(record, ['approver', 'approved_by', 'operator'], 'Owner')
  // Asks for the key and not the value, since a key without a value means something other than no
  // key.
  const hasKlerkKey = 'klerkId' in record || 'klerk_id' in record
  // The active terminal helps to build a missing id but isn't recorded as the expense's terminal.
  // Amounts are rounded to whole numbers, so 150.6 becomes 151. A missing cashier is taken from
  // the approver. A row that says nothing about `synced` counts as synced, and the mark of a
  // voided record in the note is enough for VOID.
  return buildRecord<ExpenseRecord>({
    id: toTrimmedText(record.id) || generateScopedDocumentId('EXP', store, terminal || resolveActiveTerminalSlot()),
    storeId: store,
    date: normalizeRecordDate(record.date, timestamp) || formatLocalIsoDate(),
    time: filledText(record, ['time'], formatTimeIso()),
    timestamp,
    createdAt: timestamp,
    category: filledText(record, ['category'], 'Lain-lain'),
    amount: Math.round(positiveAmountOf(record, ['amount', 'cost_price', 'costPrice'], tag.amount)),
    source: normalizeFundingSource(firstPresent(record, 'source', 'funding_source')),
    note,
    cashier: filledText(record, ['cashier', 'operator'], approver),
    approver,
    status: isVoidedRecord({ status: record.status, isVoid: record.isVoid, note }) ? 'VOID' : 'ACTIVE',
    synced: !('synced' in record) || Boolean(record.synced),
    cashierNik: presentText(record, ['cashierNik', 'cashier_nik'], tag.nik) || undefined,
    approverNik: presentText(record, ['approverNik', 'approver_nik']) || undefined,
    shift: presentText(record, ['shift']) || undefined,
    shiftOpenedAt: presentText(record, ['shiftOpenedAt']) || undefined,
    terminal: terminal || undefined,
    klerkId: hasKlerkKey ? presentText(record, ['klerkId', 'klerk_id']) || null : undefined,
    voidedAt: presentText(record, ['voidedAt', 'voided_at']) || undefined,
    voidedBy: presentText(record, ['voidedBy', 'voided_by']) || undefined,
    cloudSynced: readCloudSynced(record),
  })
}

/**
 * Reads the names of an expense only, so a stock movement has to be normalised first; its
 * `product_name` and `barcode` are not looked at here. Amounts are added as they are, without
 * rounding.
 */
export function summarizeExpenses(expenses: readonly unknown[]): ExpenseSummary {
  const totals = { DRAWER: 0, OWNER: 0 }
  // A Map takes any category text as a key, even one like "constructor", which a plain object
  // would already inherit.
  const byCategory = new Map<string, number>()
  let activeCount = 0
  for (const expense of expenses) {
    const record = toPlainRecord(expense)
    const amount = positiveAmountOf(record, ['amount', 'cost_price', 'costPrice'])
    // Missing, unreadable and negative amounts come out as 0 and are left out of the count as well
    // as the sums.
    if (amount === 0 || isVoidedRecord(record)) continue
    const category = filledText(record, ['category'], 'Lain-lain')
    totals[normalizeFundingSource(firstPresent(record, 'source', 'funding_source'))] += amount
    byCategory.set(category, (byCategory.get(category) ?? 0) + amount)
    activeCount += 1
  }
  return {
    totalActive: totals.DRAWER + totals.OWNER,
    drawerTotal: totals.DRAWER,
    ownerTotal: totals.OWNER,
    activeCount,
    byCategory: Object.fromEntries(byCategory),
  }
}

export function normalizeFundingSource(value: unknown): FundingSource {
  const source = toTrimmedText(value).toUpperCase()
  // Whatever isn't listed counts as drawer money, unknown and empty values included.
  return ['OWNER', 'KAS_OWNER', 'TRANSFER', 'NON_LACI'].includes(source) ? 'OWNER' : 'DRAWER'
}

export function isExpenseMutation(row: unknown): boolean {
  return toTrimmedText(fieldsOf(row).type).toUpperCase() === 'OPEX_EXPENSE'
}

/** The expense as a row of `stock_mutations`, for a backend without a table of its own for expenses. */
export function toExpenseMutationRow(expense: Partial<ExpenseRecord>, storeId: string, forMirror = false) {
  // Some columns carry other things than their names say: `product_name` holds the category,
  // `barcode` the source and `operator` the approver. `readMutationRow` and
  // `normalizeExpenseRecord` rely on these places, so both sides have to change together.
  const record = normalizeExpenseRecord(expense, storeId)
  const note = writeTaggedNote(record)
  return {
    id: record.id,
    store_id: storeId,
    date: record.date,
    time: record.time,
    type: 'OPEX_EXPENSE',
    product_id: 'OPEX',
    product_name: record.category,
    barcode: record.source,
    qty: 1,
    cost_price: record.amount,
    note,
    operator: record.approver,
    ...(forMirror ? { before_stock: 0, after_stock: 0, reason: note, timestamp: record.timestamp } : { sell_price: 0 }),
    created_at: record.createdAt,
  }
}

function writeTaggedNote({ amount, terminal, cashierNik, status, note }: ExpenseRecord): string {
  const slot = terminal ? `|SLOT=${terminal}` : ''
  const nik = cashierNik ? `|NIK=${cashierNik}` : ''
  const tag = `[OPEX|AMT=${amount}${slot}${nik}]`
  // An active expense has its tag in front; the trim removes the space left by an empty note. An
  // amount of 25000 at K2 by 1002 gives "[OPEX|AMT=25000|SLOT=K2|NIK=1002] Bensin".
  if (status === 'ACTIVE') return `${tag} ${note}`.trim()
  // The mark of a voided record stays in front, where every reader looks for it.
  return isVoidedRecord({ note }) ? `${note} ${tag}` : `[DIBATALKAN] ${note} ${tag}`
}

function readTag(note: string) {
  // Without a tag the amount is 0 and the texts are empty, which the caller treats as nothing
  // found.
  const [, amount, slot = '', nik = ''] = TAG.exec(note) ?? []
  return { amount: Number(amount ?? 0), slot, nik: nik.trim() }
}

/** The row of a stock movement under the names of an expense. */
function readMutationRow(row: PlainRecord): PlainRecord {
  // The order of the spreads decides: the renamed columns replace the row's own values, and an
  // older payload replaces both.
  return {
    ...row,
    category: firstPresent(row, 'product_name', 'productName', 'category'),
    amount: firstPresent(row, 'cost_price', 'costPrice', 'amount'),
    source: firstPresent(row, 'barcode', 'source', 'funding_source'),
    ...readOlderPayload(presentText(row, NOTE_KEYS)),
  }
}

/** Rows from before the tag hold the expense as JSON in the note; in any other note JSON is what somebody typed. */
function readOlderPayload(note: string): PlainRecord {
  // The start of a tag is enough to rule JSON out, even if the rest of the tag can't be read.
  if (/\[OPEX/i.test(note)) return {}
  const payload = toPlainRecord(parseJsonText(note))
  // Values that aren't text are dropped, so a nested object or a number can't get into the record
  // this way.
  return Object.fromEntries(
    PAYLOAD_KEYS.filter((key) => typeof payload[key] === 'string').map((key) => [key, payload[key]]),
  )
}
