/*
 * Reads cash drops from app records, from rows of their own table and from stock movements, and
 * writes them back in either row form. `normalizeCashDropRecord` is the common entrance: a row of
 * type CASH_DROP is first renamed by `readMutationRow`, and both writers normalise before they
 * build a row. In a stock movement the note carries a tag, so `writeTaggedNote` and the tag
 * readers must agree on its form. Merging compares copies by change time but treats the shift
 * closing and the sync flags by rules of their own.
 */
import { formatLocalIsoDate, formatTimeIso, normalizeRecordDate } from '../base/dates.js'
import {
  buildRecord,
  firstNonBlankText,
  firstPresent,
  nonBlankText,
  optionalText,
  parseRecordList,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  storeIdOf,
  toTrimmedText,
} from '../base/fields.js'
import { fieldsOf, type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { resolveCurrentStoreId } from '../base/store_identity.js'

/** Cash taken out of the drawer during a shift, into the safe or to the owner. */
export interface CashDropRecord {
  id: string
  storeId?: string
  date: string
  time: string
  cashierName: string
  /** The name as shown, with the NIK in parentheses. */
  cashier: string
  /**
   * Null when unknown, whereas optional fields such as `klerkId` are left out altogether.
   */
  cashierNik: string | null
  supervisor: string
  supervisorNik: string | null
  terminal: string
  amount: number
  notes: string
  /** Names the shift whose closing has to count it. Missing on older records. */
  shiftOpenedAt?: string
  klerkId?: string
  /**
   * True or absent, never false; the database row turns absence into false.
   */
  klerked?: true
  synced: boolean
  timestamp: string
  updatedAt: string
  cloudSynced?: boolean
}

export function normalizeCashDropRecord(row: unknown, storeId?: unknown): CashDropRecord {
  // Must come first: the lookups below expect the names of a cash drop, and a stock movement keeps
  // some values under other names or only in its note.
  const record = isCashDropMutation(row) ? readMutationRow(toPlainRecord(row)) : toPlainRecord(row)
  const timestamp = firstNonBlankText(record, 'timestamp', 'created_at', 'createdAt') ?? new Date().toISOString()
  // `cashierName` is asked before `cashier`, because the latter may already include the NIK.
  const cashierName = optionalText(record, 'cashierName', 'cashier_name', 'cashier', 'operator') ?? 'Kasir'
  const cashierNik = optionalText(record, 'cashierNik', 'cashier_nik')
  const klerkId = optionalText(record, 'klerkId', 'klerk_id')
  // A missing id stays empty instead of being generated, which is how merging recognises drops
  // that it must keep apart. A given `cashier` is taken as it is; otherwise "Siti" and 1002 give
  // "Siti (1002)". A closing id alone is enough to set `klerked`.
  return buildRecord<CashDropRecord>({
    id: nonBlankText(record.id) ?? '',
    storeId: resolveCurrentStoreId(storeIdOf(record, storeId)) || undefined,
    date: normalizeRecordDate(record.date, timestamp) || formatLocalIsoDate(),
    time: nonBlankText(record.time) ?? formatTimeIso(),
    cashierName,
    cashier: nonBlankText(record.cashier) ?? cashierName + nikSuffix(cashierNik),
    cashierNik: cashierNik ?? null,
    supervisor: optionalText(record, 'supervisor', 'supervisor_name') ?? 'Pejabat Toko',
    supervisorNik: optionalText(record, 'supervisorNik', 'supervisor_nik') ?? null,
    terminal: optionalText(record, 'terminal', 'terminal_id') ?? 'K1',
    amount: positiveAmountOf(record, ['amount', 'cost_price']),
    notes: presentText(record, ['notes', 'note']) || 'Setoran kas laci ke brankas/owner',
    shiftOpenedAt: nonBlankText(record.shiftOpenedAt),
    klerkId,
    klerked: klerkId !== undefined || record.klerked === true || undefined,
    synced: record.synced === true,
    timestamp,
    updatedAt: firstNonBlankText(record, 'updatedAt', 'updated_at') ?? timestamp,
    cloudSynced: readCloudSynced(record),
  })
}

/** One entry per id, in the order of first appearance; a drop without an id stays on its own. */
export function mergeCashDropRecords(...lists: unknown[]): CashDropRecord[] {
  // A Map keeps the place of a key when its value is replaced, which preserves the order of first
  // appearance.
  const merged = new Map<string | symbol, CashDropRecord>()
  for (const entry of lists.flatMap(parseRecordList)) {
    const drop = normalizeCashDropRecord(entry)
    // A new symbol equals no other key, so two drops without an id never meet.
    const key = drop.id || Symbol()
    const kept = merged.get(key)
    merged.set(key, kept ? mergeCashDropPair(kept, drop) : drop)
  }
  return [...merged.values()]
}

export function isCashDropMutation(row: unknown): boolean {
  return toTrimmedText(fieldsOf(row).type).toUpperCase() === 'CASH_DROP'
}

/**
 * `store_id` is the argument, not the store in the record. The sync flags are not written.
 */
export function toCashDropDatabaseRow(drop: Partial<CashDropRecord>, storeId: string) {
  const record = normalizeCashDropRecord(drop, storeId)
  return {
    id: record.id,
    store_id: storeId,
    date: record.date,
    time: record.time,
    cashier_name: record.cashierName,
    cashier_nik: record.cashierNik,
    supervisor: record.supervisor,
    supervisor_nik: record.supervisorNik,
    terminal_id: record.terminal,
    amount: record.amount,
    notes: record.notes,
    klerk_id: record.klerkId ?? null,
    klerked: record.klerked ?? false,
    updated_at: record.updatedAt,
    created_at: record.timestamp,
  }
}

/** The drop as a row of `stock_mutations`, for a backend without a table of its own for cash drops. */
export function toCashDropMutationRow(drop: Partial<CashDropRecord>, storeId: string, forMirror = false) {
  // The closing id goes into both the barcode and the tag. The mirror row carries the moment
  // itself; the other form leaves it out.
  const record = normalizeCashDropRecord(drop, storeId)
  const note = writeTaggedNote(record)
  return {
    id: record.id,
    store_id: storeId,
    date: record.date,
    time: record.time,
    type: 'CASH_DROP',
    product_id: 'CASHDROP',
    product_name: 'Cash Drop (Setor Laci)',
    barcode: record.klerkId ?? '',
    qty: 1,
    cost_price: record.amount,
    note,
    operator: record.cashier,
    ...(forMirror
      ? { before_stock: 0, after_stock: 0, reason: note, timestamp: record.timestamp, created_at: record.timestamp }
      : { sell_price: 0, reason: note }),
  }
}

/**
 * Gives, for example, "[CASHDROP|AMT=500000|SLOT=K2|NIK=1002|SUP=Pejabat Toko] Ke brankas". The
 * parts for closing and NIK are left out when empty, so readers have to search by name and not by
 * position.
 */
function writeTaggedNote({ amount, klerkId, terminal, cashierNik, supervisor, notes }: CashDropRecord): string {
  const klerk = klerkId ? `|KLERK=${klerkId}` : ''
  const nik = cashierNik ? `|NIK=${cashierNik}` : ''
  return `[CASHDROP|AMT=${amount}${klerk}|SLOT=${terminal}${nik}|SUP=${supervisor}] ${notes}`
}

/** The row of a stock movement under the names of a cash drop. Only the tag is searched, never what somebody typed. */
function readMutationRow(row: PlainRecord): PlainRecord {
  const taggedNotes = presentText(row, ['notes', 'note'])
  // The tag ends at the first closing bracket. Without a tag this is empty text, in which
  // `readTag` finds nothing and whose removal leaves the note unchanged.
  const tag = /\[CASHDROP\|[^\]]*\]/i.exec(taggedNotes)?.[0] ?? ''
  const cashierNik = firstPresent(row, 'cashierNik', 'cashier_nik') ?? readTag(tag, 'NIK')
  // The spread comes first so that the values below replace the row's own. For the amount the tag
  // goes before the columns; for closing, NIK and terminal the columns go first. The operator
  // "Siti (1002)" is cut to "Siti", and normalising puts the NIK back for `cashier`.
  return {
    ...row,
    notes: taggedNotes.replace(tag, ''),
    amount: readTag(tag, 'AMT') ?? firstPresent(row, 'amount', 'cost_price'),
    klerkId: firstPresent(row, 'klerkId', 'klerk_id') ?? readTag(tag, 'KLERK') ?? row.barcode,
    cashierNik,
    // The operator's text holds the NIK already, which must not be appended a second time.
    operator: toTrimmedText(row.operator).replace(nikSuffix(cashierNik), ''),
    terminal: firstPresent(row, 'terminal', 'terminal_id') ?? readTag(tag, 'SLOT'),
  }
}

/**
 * The value runs from the equals sign to the next bar or closing bracket. `name` goes into the
 * pattern unescaped, so it has to be plain letters.
 */
function readTag(tag: string, name: string): string | undefined {
  return new RegExp(`\\|${name}=([^|\\]]+)`, 'i').exec(tag)?.[1]
}

/**
 * Used both to append the NIK and to cut it off again, so the leading space and the parentheses
 * must stay the same for both.
 */
function nikSuffix(nik: unknown): string {
  return nik ? ` (${toTrimmedText(nik)})` : ''
}

function mergeCashDropPair(a: CashDropRecord, b: CashDropRecord): CashDropRecord {
  const [changedA, changedB] = [changedAt(a), changedAt(b)]
  // On a tie the first copy counts as the newer one.
  const [newer, older] = changedB > changedA ? [b, a] : [a, b]
  // A closing is never lost to a newer copy without one; if both have one, that of the newer copy
  // counts.
  const closed = [newer, older].find((copy) => copy.klerkId !== undefined)
  // Once both copies name the same closing, amount and date no longer matter. Without a closing
  // they must agree as well.
  const isSameState =
    changedA === changedB &&
    a.klerkId === b.klerkId &&
    (closed !== undefined || (a.amount === b.amount && a.date === b.date))

  // A backend knows the merged drop when it knows the copy that carries the shift closing, or else both copies.
  const mergeFlag = (flag: 'synced' | 'cloudSynced') => {
    // Equal copies are one state, so it's enough that one of them is known to the backend.
    if (isSameState) return a[flag] || b[flag]
    return closed ? closed[flag] : a[flag] && b[flag]
  }
  // The older copy is spread first, so that fields missing from the newer one survive. An amount
  // of 0 counts as lost and is taken from the older copy. On a tie `updatedAt` comes from the
  // second copy, while the other fields favour the first.
  return normalizeCashDropRecord({
    ...older,
    ...newer,
    amount: newer.amount || older.amount,
    klerkId: closed?.klerkId,
    klerked: newer.klerked ?? older.klerked,
    synced: mergeFlag('synced'),
    cloudSynced: mergeFlag('cloudSynced'),
    updatedAt: changedB >= changedA ? b.updatedAt : a.updatedAt,
  })
}

/**
 * Takes the first of the three texts that can be parsed, or 0 if none can, so the comparison never
 * meets NaN.
 */
function changedAt({ updatedAt, timestamp, date }: CashDropRecord): number {
  return [updatedAt, timestamp, date].map((text) => Date.parse(text)).find((time) => !Number.isNaN(time)) ?? 0
}
