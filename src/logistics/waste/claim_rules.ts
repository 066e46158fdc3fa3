/*
 * Turns goods sent back to a supplier into a claim, and a claim into its outcome, without storing
 * or showing anything itself. A claim starts as pending and is completed in one of two ways:
 * replacement goods, which need a stock movement, or money, which needs the settlement added to
 * the completed claim. The functions return new objects and leave the given claim as it was, so
 * the caller must save what comes back. The texts for the confirmation dialogs are built from the
 * same claim.
 */
import {
  formatRupiah,
  generateMillisecondId,
  type ProductRecord,
  type SupplierReturnRecord,
} from '../../domain/index.js'
import type { AppConfirmOptions } from '../../shell/dialogs/confirm_dialog.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import type { DocumentStamp } from '../common/document_stamp.js'
import { type Outgoing, outgoingFields, outgoingMovement, quantityOf } from './waste_rules.js'

export interface SupplierReturn extends Outgoing {
  supplierName: string
  compensationType: string
  notes: string
}

/** Where the supplier's money goes: off an invoice or to the owner, or into this till's drawer. */
export type Settlement = 'CREDIT_NOTE' | 'CASH_DRAWER'

/**
 * paid() asks for this type, so a claim has to go through completed() before money can be entered
 * on it.
 */
type SettledClaim = SupplierReturnRecord & { updatedAt: string }

export function isPending({ status }: SupplierReturnRecord): boolean {
  return status === 'PENDING'
}

/** A claim from a backup may list several products, and name none of its own. */
export function claimedGoods({ productName }: SupplierReturnRecord): string {
  return productName || 'Produk'
}

export function claimOf(sent: SupplierReturn, stamp: DocumentStamp): SupplierReturnRecord {
  const goods = outgoingFields('SRT', sent, stamp)
  const { supplierName, compensationType, notes } = sent
  // The fields shared with other outgoing goods come first, and those named after them win where
  // both have one. With a cost price of 12000 and a quantity of 3, totalClaim is 36000; it is
  // stored, and later texts show it without working it out again.
  return {
    ...goods,
    date: stamp.date,
    supplierName,
    totalClaim: goods.costPrice * goods.qty,
    compensationType,
    status: 'PENDING',
    notes,
    operatorOut: stamp.operator,
    operatorIn: '',
    returnedAt: goods.createdAt,
    resolvedAt: '',
  }
}

export function returnMovement(sent: SupplierReturn): StockMutationRequest {
  return outgoingMovement('OUT_SUPPLIER_RETURN', sent, `Retur ke Supplier [${sent.supplierName}]: ${sent.notes}`)
}

/**
 * The product is passed in, because the claim itself may name none. A claim without a quantity
 * gives a movement of 0 pieces, and each call draws a new id, so two calls make two movements.
 */
export function replacementMovement(claim: SupplierReturnRecord, product: ProductRecord): StockMutationRequest {
  return {
    id: generateMillisecondId('MUT'),
    type: 'IN_SUPPLIER_REPLACEMENT',
    productId: product.id,
    qty: claim.qty ?? 0,
    note: `Penerimaan Barang Pengganti Retur Supplier [${claim.supplierName}]`,
  }
}

export function completed(claim: SupplierReturnRecord, { now, operator }: DocumentStamp): SettledClaim {
  const resolvedAt = now.toISOString()
  // Spread last, so that these flags replace what the claim brought along and the changed record
  // counts as not yet sent.
  const unsent = { synced: false, cloudSynced: false }
  return { ...claim, status: 'COMPLETED', resolvedAt, updatedAt: resolvedAt, operatorIn: operator, ...unsent }
}

/** Cash counts at the next closing of the terminal that took it. */
export function paid(claim: SettledClaim, settlement: Settlement, terminalId: string): SettledClaim {
  // For a credit note this is false, and spreading false adds no field: the claim then keeps the
  // terminalId it had, if it had one.
  const drawer = settlement === 'CASH_DRAWER' && { terminalId }
  // The settlement replaces the compensation type that was agreed when the goods went out. Both
  // ways of paying reset the klerk fields.
  return { ...claim, compensationType: settlement, klerked: false, klerkId: null, ...drawer }
}

export function replacementQuestion(claim: SupplierReturnRecord): AppConfirmOptions {
  return {
    title: 'Konfirmasi barang pengganti?',
    message: paragraphs(
      `Konfirmasi penerimaan barang pengganti baru dari supplier "${claim.supplierName}"?`,
      `• Produk: ${claimedGoods(claim)}\n• Jumlah: +${quantityOf(claim)}`,
      'Stok otomatis bertambah.',
    ),
    confirmLabel: 'Ya, terima stok',
  }
}

/**
 * Gives the question to ask beforehand and the message for afterwards together, so that both name
 * the same goods and amount. It changes nothing on the claim.
 */
export function settlementTexts(claim: SupplierReturnRecord, settlement: Settlement) {
  const [goods, amount] = [claimedGoods(claim), formatRupiah(claim.totalClaim)]
  const productLine = `• Produk: ${goods} (${quantityOf(claim)})`
  if (settlement === 'CASH_DRAWER') {
    const message = paragraphs(
      `Konfirmasi uang tunai retur dari "${claim.supplierName}" MASUK LACI KASIR?`,
      `${productLine}\n• Nominal Tunai: ${amount}`,
      `Stok TIDAK ditambah. Target kas laci Klerk otomatis bertambah +${amount}.`,
    )
    return {
      question: { title: 'Konfirmasi tunai masuk laci?', message, confirmLabel: 'Ya, masuk laci kasir' },
      done: `Klaim "${goods}" selesai: Tunai +${amount} dicatat masuk laci kasir (ikut Klerk).`,
    }
  }
  const message = paragraphs(
    `Konfirmasi penyelesaian potong faktur / uang ke kas Owner dari "${claim.supplierName}"?`,
    `${productLine}\n• Nilai Klaim: ${amount}`,
    'Stok TIDAK ditambah dan tidak mengubah kas laci kasir.',
  )
  return {
    question: { title: 'Konfirmasi potong faktur / kas Owner?', message, confirmLabel: 'Ya, selesaikan klaim' },
    done: `Klaim "${goods}" selesai: Potong faktur / kas Owner (${amount}).`,
  }
}

/**
 * A blank line stands between paragraphs, while a single line break inside one keeps its bullet
 * lines together.
 */
function paragraphs(...texts: string[]): string {
  return texts.join('\n\n')
}
