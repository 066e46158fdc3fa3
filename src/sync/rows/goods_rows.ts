/*
 * Turns stock movements, goods receipts, waste, supplier returns and repacks into the rows that
 * the backend stores. Each row function takes a record and the RowContext, which gives the store,
 * the present time and day, and mostly also decides between the primary's columns and the
 * mirror's. Blank fields get a default or a value derived from another field. Nothing is stored or
 * sent here, and the records themselves stay unchanged.
 */
import {
  formatDottedTimeWithSeconds,
  isManualAdjustmentMutation,
  type LpbRecord,
  type PlainRecord,
  type ProductRecord,
  type RepackRecord,
  type StockMutationRecord,
  type SupplierReturnRecord,
  type WasteRecord,
} from '../../domain/index.js'
import { inServerTime } from '../connection/server_clock.js'
import { type RowContext, timeOf } from './row_context.js'

/** When the goods moved or were counted, by the server's clock: what two tills have moved is put in order by it. */
export function movedAt({ timestamp, createdAt }: Pick<StockMutationRecord, 'timestamp' | 'createdAt'>): string {
  // A timestamp for which timeOf gives nothing above 0 is passed over for createdAt.
  return inServerTime(timeOf(timestamp) > 0 ? timestamp : createdAt)
}

/**
 * The product is optional and only fills gaps: the movement's own id, name and barcode win over
 * the product's.
 */
export function mutationRow(
  mutation: StockMutationRecord,
  { storeId, isMirror, now, today }: RowContext,
  product?: ProductRecord,
): PlainRecord {
  const qty = Math.round(mutation.qty)
  // With a stock of 12 and a qty of 5 the mirror gets 7 before and 12 after. Without a product,
  // qty stands in for the stock: 5 gives 0 and 5, while -3 gives 3 and 0, as neither figure may go
  // below zero.
  const afterStock = Math.max(0, Math.round(product?.stock ?? qty))
  // Date and time fall back separately, first to the parts of createdAt and then to the context,
  // so a record with only a date keeps it.
  return {
    id: mutation.id,
    store_id: storeId,
    date: mutation.date || dayOf(mutation.createdAt) || today,
    time: mutation.time || clockOf(mutation.createdAt) || formatDottedTimeWithSeconds(now),
    type: cloudTypeOf(mutation),
    product_id: mutation.productId || product?.id || '',
    product_name: mutation.productName || product?.name || 'Produk',
    qty,
    note: mutation.note || mutation.reason,
    operator: mutation.operator || 'Kasir',
    created_at: movedAt(mutation) || now,
    ...(isMirror
      ? { before_stock: Math.max(0, afterStock - qty), after_stock: afterStock }
      : {
          barcode: mutation.barcode || product?.barcode || '',
          // Or the owner's page values a count by what the goods cost today.
          cost_price: mutation.costPrice,
        }),
  }
}

export function lpbRow(receipt: LpbRecord, { storeId, isMirror, now, today }: RowContext): PlainRecord {
  const supplier = receipt.supplierName || 'Supplier Umum'
  // What both backends call by the same name. A receipt without an invoice number goes under its
  // own id.
  const common = {
    id: receipt.id,
    store_id: storeId,
    date: receipt.date || today,
    time: receipt.time,
    invoice_no: receipt.invoiceNo || receipt.id,
    operator: receipt.operator || 'Kepala Toko',
    items: receipt.items,
    created_at: receipt.createdAt || now,
  }
  // The mirror has other names for supplier, note and total value, and gets neither the payment
  // type nor the counts.
  if (isMirror) return { ...common, supplier, notes: receipt.note, total_cost: receipt.totalValue }
  return {
    ...common,
    supplier_name: supplier,
    payment_type: receipt.paymentType || 'KREDIT',
    note: receipt.note,
    total_items: receipt.totalItems || receipt.items.length,
    total_qty: receipt.totalQty,
    total_value: receipt.totalValue,
  }
}

export function wasteRow(waste: WasteRecord, { storeId, isMirror, now, today }: RowContext): PlainRecord {
  // A qty of 0 counts as missing too and becomes 1. The primary gets fractions as they are, the
  // mirror whole numbers: 2.5 goes there as 3.
  const qty = waste.qty || 1
  return {
    id: waste.id,
    store_id: storeId,
    product_id: waste.productId,
    cost_price: waste.costPrice,
    total_loss: waste.totalLoss,
    reason: waste.reason || 'Kemasan Rusak / Pecah',
    operator: waste.operator || 'Kasir',
    date: waste.date || today,
    time: waste.time,
    created_at: waste.createdAt || now,
    ...(isMirror
      ? { product_name: waste.productName || 'Produk', qty: Math.round(qty) }
      : {
          product_name: waste.productName,
          qty,
          barcode: waste.barcode,
          unit: waste.unit || 'Bks',
          notes: waste.notes ?? '',
        }),
  }
}

/** The primary has one product a row; the mirror has documents, here of one line. */
export function supplierReturnRow(claim: SupplierReturnRecord, context: RowContext): PlainRecord {
  const { storeId, isMirror, now, today } = context
  const { totalClaim, returnedAt = '' } = claim
  // Built once for both shapes: the mirror gets it whole as the single entry of items, the primary
  // has its fields spread over columns.
  const line = {
    productId: claim.productId ?? null,
    productName: claim.productName ?? null,
    barcode: claim.barcode ?? '',
    qty: claim.qty || 1,
    unit: claim.unit || 'Bks',
    costPrice: claim.costPrice ?? 0,
    subtotal: totalClaim,
    compensationType: claim.compensationType || 'REPLACE_GOODS',
  }
  const operator = claim.operatorOut || 'Kasir'
  const common = {
    id: claim.id,
    store_id: storeId,
    status: claim.status || 'PENDING',
    created_at: claim.createdAt || now,
  }
  // A returnedAt of 2026-03-01T09:15:30Z gives 2026-03-01 and 09:15:30; the cut at eight
  // characters drops the Z that clockOf leaves. Without returnedAt the date is today's and the
  // time stays empty.
  if (isMirror) {
    return {
      ...common,
      supplier: claim.supplierName || 'Supplier',
      total_amount: totalClaim,
      reason: claim.notes || line.compensationType,
      operator,
      date: returnedAt.slice(0, 10) || today,
      time: clockOf(returnedAt).slice(0, 8),
      items: [line],
    }
  }
  return {
    ...common,
    supplier_name: claim.supplierName,
    product_id: line.productId,
    product_name: line.productName,
    barcode: line.barcode,
    qty: line.qty,
    unit: line.unit,
    cost_price: line.costPrice,
    total_claim: totalClaim,
    compensation_type: line.compensationType,
    notes: claim.notes ?? '',
    operator_out: operator,
    operator_in: claim.operatorIn || null,
    returned_at: returnedAt || now,
    resolved_at: claim.resolvedAt || null,
  }
}

/**
 * Both backends get the same columns, so isMirror isn't asked for. Unlike in mutationRow, the time
 * has no last fallback and may be empty.
 */
export function repackRow(log: RepackRecord, { storeId, now, today }: RowContext): PlainRecord {
  return {
    id: log.id,
    store_id: storeId,
    date: log.date || dayOf(log.createdAt) || today,
    time: log.time || clockOf(log.createdAt),
    source_id: log.sourceProductId,
    source_name: log.sourceProductName,
    source_barcode: log.sourceBarcode,
    source_qty: log.sourceQty,
    source_unit: log.sourceUnit || 'Bal',
    source_cost_price: log.sourceCostPrice,
    target_id: log.targetProductId,
    target_name: log.targetProductName,
    target_barcode: log.targetBarcode,
    target_qty: log.targetQty,
    target_unit: log.targetUnit || 'Bks',
    target_price: log.targetPrice,
    unit_hpp: log.unitHpp,
    packaging_cost: log.packagingCostPerPcs,
    total_cost: log.totalCost,
    note: log.notes || 'Repacking Kemasan Toko',
    operator: log.operator || 'Kepala Toko',
    created_at: log.createdAt || now,
  }
}

/** Older versions knew only "IN" and "OUT". */
function cloudTypeOf(mutation: StockMutationRecord): string {
  // Comes first, because an adjustment may also have the type IN or OUT and would be sent as a
  // delivery or a sale. The note is searched for "repack" only when there is no reason, and other
  // types go through unchanged.
  if (isManualAdjustmentMutation(mutation)) return 'ADJUST'
  const { type, reason, note } = mutation
  const isRepack = /repack/i.test(reason || note)
  if (type === 'IN') return isRepack ? 'IN_REPACK' : 'IN_SUPPLIER'
  if (type === 'OUT') return isRepack ? 'OUT_REPACK' : 'OUT_SALE'
  return type
}

/**
 * A stamp without a T comes back whole, so a bare date works; an empty one stays empty and lets
 * the caller's fallback apply.
 */
function dayOf(stamp: string): string {
  return stamp.split('T')[0] ?? ''
}

/**
 * Cuts off fractions of a second: 2026-03-01T09:15:30.250Z gives 09:15:30. The clock is taken as
 * written, with no change of time zone.
 */
function clockOf(stamp: string): string {
  return stamp.split('T')[1]?.split('.')[0] ?? ''
}
