/*
 * Turns loosely shaped supplier return rows into `SupplierReturnRecord`s and answers questions
 * about their settlement and compensation. The normaliser dates the claim, normalises its lines
 * through `normalizeLine`, and only then builds the record, because the compensation type may come
 * from the first line. One map decides both which compensations are monetary and how they are
 * labelled, so the two answers cannot drift apart. The predicates work on plain values and need no
 * normalised record, though `isClaimSettled` expects a status without stray spaces.
 */
import { normalizeRecordDate, resolveRecordTimestamps } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  nonBlankText,
  optionalPositiveAmount,
  optionalText,
  parseRecordList,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  readExisting,
  readSyncedFlag,
  storeIdOf,
  textOrNull,
  toPositiveAmount,
  toTrimmedText,
} from '../base/fields.js'
import { generateMillisecondId } from '../base/ids.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'

export interface SupplierReturnLine {
  productId: string
  productName: string
  barcode: string
  qty: number
  costPrice: number
  /**
   * Quantity times cost price unless the line states its own subtotal.
   */
  subtotal: number
  reason?: string
  compensationType?: string
}

/** Goods sent back to a supplier: one product in the record's own fields, or several in `items`. */
export interface SupplierReturnRecord {
  id: string
  storeId: string
  date: string
  createdAt: string
  supplierId?: string
  supplierName: string
  productId?: string
  productName?: string
  barcode?: string
  qty?: number
  unit?: string
  costPrice?: number
  totalQty?: number
  /**
   * Absent for a claim without lines; an empty list is never stored here.
   */
  items?: SupplierReturnLine[]
  totalClaim: number
  compensationType?: string
  /** PENDING until the supplier has settled the claim, then COMPLETED. */
  status: string
  notes?: string
  operator?: string
  /** Who sent the goods out. */
  operatorOut?: string
  /** Who received the compensation. */
  operatorIn?: string
  returnedAt?: string
  resolvedAt?: string
  terminalId?: string
  /**
   * Three states: true, false only when the row says so outright, and absent when nothing is
   * known.
   */
  klerked?: boolean
  /** The shift closing that counted the cash of this claim. */
  klerkId?: string | null
  synced: boolean
  cloudSynced?: boolean
}

/**
 * Keys must be upper case, since both lookups upper-case the type first. Adding an entry makes
 * that type monetary as well as giving it a label.
 */
const MONETARY_COMPENSATIONS: ReadonlyMap<string, string> = new Map([
  ['CASH_DRAWER', 'Tunai masuk laci kasir'],
  ['CREDIT_NOTE', 'Potong faktur / kas Owner'],
])

/** The till writes "COMPLETED"; rows from elsewhere may say it in Indonesian. */
export function isClaimSettled({ status }: Pick<SupplierReturnRecord, 'status'>): boolean {
  // Anchored at both ends, so the whole status must match: "selesai" is settled in any letter
  // case, but "COMPLETED " with a trailing space is not.
  return /^(COMPLETED|SELESAI)$/i.test(status)
}

export function isMonetaryCompensation(type: string | null | undefined): boolean {
  // A missing or unknown type is not monetary.
  return MONETARY_COMPENSATIONS.has(toTrimmedText(type).toUpperCase())
}

export function describeCompensation(type: string | null | undefined): string {
  // Every type outside the map gets the exchange label, including unknown ones, so a new kind of
  // compensation needs its own entry to be described rightly.
  return MONETARY_COMPENSATIONS.get(toTrimmedText(type).toUpperCase()) ?? 'Tukar barang baru'
}

export function normalizeSupplierReturnRecord(row: unknown, storeId?: unknown): SupplierReturnRecord {
  const record = toPlainRecord(row)
  // Read before the dates, because the return stamp supplies the day when the row states none.
  const returnedAt = optionalText(record, 'returnedAt', 'returned_at')
  // Claims are saved without a date, and until 7 in the morning their UTC stamps begin with the day before.
  const { date, createdAt } = resolveRecordTimestamps({
    ...record,
    date: nonBlankText(record.date) ?? normalizeRecordDate('', returnedAt),
  })
  // Normalised before the record is built, since the first line may supply the compensation type
  // of the whole claim.
  const items = parseRecordList(record.items).map(normalizeLine)
  // `??` skips null as well as undefined. With `klerkId: null` and no `klerk_id` the result is
  // undefined and the field is left out; with `klerk_id: null` alone it is null and is kept.
  const klerkId = record.klerkId ?? record.klerk_id
  // `totalClaim` comes from the row's own totals and is not summed from the lines. For `klerked` a
  // stored boolean wins; otherwise a non-empty closing id means true, and `|| undefined` turns the
  // remaining false into an absent field, so that "unknown" is not recorded as "no".
  return buildRecord<SupplierReturnRecord>({
    id: presentText(record, ['id']) || generateMillisecondId('SRT'),
    storeId: storeIdOf(record, storeId),
    date,
    createdAt,
    supplierId: optionalText(record, 'supplierId', 'supplier_id'),
    supplierName: filledText(record, ['supplierName', 'supplier_name', 'supplier'], 'Distributor / Supplier'),
    productId: optionalText(record, 'productId', 'product_id'),
    productName: optionalText(record, 'productName', 'product_name'),
    barcode: nonBlankText(record.barcode),
    qty: readExisting(record, 'qty', (qty) => toPositiveAmount(qty)),
    unit: nonBlankText(record.unit),
    costPrice: optionalPositiveAmount(record, 'costPrice', 'cost_price'),
    totalQty: optionalPositiveAmount(record, 'totalQty', 'total_qty'),
    items: items.length > 0 ? items : undefined,
    totalClaim: positiveAmountOf(record, [
      'totalClaim',
      'total_claim',
      'totalAmount',
      'total_amount',
      'totalRefund',
      'total_refund',
    ]),
    compensationType:
      optionalText(record, 'compensationType', 'compensation_type', 'compensation') ?? items[0]?.compensationType,
    status: filledText(record, ['status'], 'PENDING').toUpperCase(),
    notes: optionalText(record, 'notes', 'note'),
    operator: nonBlankText(record.operator),
    operatorOut: optionalText(record, 'operatorOut', 'operator_out'),
    operatorIn: optionalText(record, 'operatorIn', 'operator_in'),
    returnedAt,
    resolvedAt: optionalText(record, 'resolvedAt', 'resolved_at'),
    terminalId: optionalText(record, 'terminalId', 'terminal_id'),
    klerked: typeof record.klerked === 'boolean' ? record.klerked : Boolean(klerkId) || undefined,
    klerkId: klerkId === undefined ? undefined : textOrNull(klerkId),
    synced: readSyncedFlag(record),
    cloudSynced: readCloudSynced(record),
  })
}

function normalizeLine(line: PlainRecord): SupplierReturnLine {
  // Negative quantities become 0, which keeps the reckoned subtotal from going below zero.
  const qty = positiveAmountOf(line, ['qty'])
  const costPrice = positiveAmountOf(line, ['costPrice', 'cost_price'])
  // A stored subtotal wins; otherwise 2 pieces at 500 give 1000. The optional reason and
  // compensation type are left out when the line has none.
  return buildRecord<SupplierReturnLine>({
    productId: presentText(line, ['productId', 'product_id']),
    productName: filledText(line, ['productName', 'product_name', 'name'], 'Produk'),
    barcode: presentText(line, ['barcode']),
    qty,
    costPrice,
    subtotal: amountOf(line, ['subtotal'], qty * costPrice),
    reason: nonBlankText(line.reason),
    compensationType: optionalText(line, 'compensationType', 'compensation_type'),
  })
}
