/*
 * Keeps the ticked lines of the sale being returned, with a quantity for each, and reckons the
 * refund figures from them. Ticks, steps and typing change the one shared `selection`, and the
 * figures are written anew after each change. `selectSale` comes first, since without a sale no
 * return can be planned and the cash figure is 0. `selectedItems` turns the ticks into the items
 * of a return request, and `areQuantitiesReturnable` checks their quantities against what earlier
 * returns have left.
 */
import {
  formatRupiah,
  type ReturnRecord,
  resolveActiveTerminalSlot,
  sumBy,
  type TransactionRecord,
} from '../../domain/index.js'
import { drawn, isChecked, readNumber, renderInto, writeText } from '../../shell/page_elements.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import { refundedCash } from '../../store/closing/shift_reconciliation.js'
import { pos } from '../../store/state/pos.js'
import { refundTerms } from './return_markup.js'
import { planReturn } from './return_plan.js'
import { clampQuantity, lineKey, type ReturnItem, returnsOfSale, saleNumber, standingOf } from './return_rules.js'

export interface SelectedLine {
  /**
   * The line's place among the sale's items. The ids of its tick box and quantity field end in it.
   */
  index: number
  /** The line's key. */
  productId: string
  qty: number
  unitPrice: number
}

interface ReturnSelection {
  activeReturTransaction: TransactionRecord | null
  /** The ticked lines by their key. */
  returSelectedItems: Record<string, SelectedLine>
}

export const selection: ReturnSelection = { activeReturTransaction: null, returSelectedItems: {} }

/** Begins anew, with nothing ticked. */
export function selectSale(sale: TransactionRecord | null): void {
  selection.activeReturTransaction = sale
  // Ticks change this object in place, so the global sees them too, but a new sale gets a new
  // object and has to be assigned again.
  selection.returSelectedItems = {}
  // Embedders read both on the global object.
  Object.assign(globalThis, selection)
  recalcReturRefund()
}

export function toggleItemSelection(
  index: number,
  key: string,
  unitPrice: number,
  remaining: number,
  isTicked = remaining > 0 && isChecked(drawn(`vel-retur-check-${index}`)),
): void {
  // Checked again because a caller may pass `isTicked` itself, and a line with nothing left must
  // not be selected.
  if (isTicked && remaining > 0) {
    // A field that gives no number counts as 1.
    const qty = clampQuantity(readNumber(quantityField(index)) ?? 1, remaining)
    selection.returSelectedItems[key] = { index, productId: key, qty, unitPrice }
  } else delete selection.returSelectedItems[key]
  recalcReturRefund()
}

export function stepQty(index: number, key: string, step: number, remaining: number, _unitPrice?: number): void {
  const current = readNumber(quantityField(index)) ?? selection.returSelectedItems[key]?.qty ?? 1
  // Steps land on whole numbers: from 2.5, a step of 1 gives 3 and a step of -1 gives 1, before
  // the clamping.
  setQuantity(index, key, Math.trunc(current + step), remaining)
}

/** What is typed stays until the field is left: a 1 may be on its way to 1.000, and a 0 to 0.5. */
export function onQtyInput(index: number, key: string, remaining: number, _unitPrice?: number): void {
  const field = quantityField(index)
  const take = () => setQuantity(index, key, readNumber(field) ?? 1, remaining)
  if (field !== document.activeElement) return take()
  // Assigned, not added as a listener, so each keystroke replaces the handler of the one before.
  field.onchange = take
  // The refund follows the typing with the clamped quantity, while the field keeps its text.
  takeQuantity(key, clampQuantity(readNumber(field) ?? 1, remaining))
}

/** The cashier hands out the large figure, so it is reckoned as the save will: after discounts, tax and debt. */
export function recalcReturRefund(): void {
  const gross = sumBy(Object.values(selection.returSelectedItems), ({ qty, unitPrice }) => qty * unitPrice)
  const record = plannedReturn()
  writeText('vel-retur-total-refund', formatRupiah(gross))
  renderInto('vel-retur-refund-terms', refundTerms(gross, record))
  writeText('vel-retur-cash-refund', formatRupiah(record ? refundedCash(record) : 0))
}

export function selectedItems(sale: TransactionRecord): ReturnItem[] {
  return Object.entries(selection.returSelectedItems).flatMap(([key, { qty, unitPrice }]) => {
    // The key may be a line key, a product id or a barcode; the first line that matches any of
    // them is taken.
    const line = sale.items.find((each) => [lineKey(each), each.productId, each.barcode].includes(key))
    if (!line) return []
    const { productId, barcode = '', name } = line
    return { id: key, productId, barcode, name, qty, price: unitPrice }
  })
}

/** Of weighed goods, the odd rest comes back as it is; else pieces are whole. A refusal has been told to the user. */
export function areQuantitiesReturnable(sale: TransactionRecord): boolean {
  const earlier = returnsOfSale(sale, pos.returns)
  return sale.items.every((line, index) => {
    const { qty } = selection.returSelectedItems[lineKey(line)] ?? {}
    // If 0.35 is left of a line, 0.35 passes, but another broken quantity goes to the whole-piece
    // check. Lines that aren't ticked pass.
    const isRest = qty === undefined || qty === standingOf(line, earlier).remaining
    return isRest || areWholePieces({ name: line.name, qty }, `vel-retur-qty-${index}`)
  })
}

function plannedReturn(): ReturnRecord | undefined {
  const sale = selection.activeReturTransaction
  if (!sale) return undefined
  const request = { invoiceNumber: saleNumber(sale), items: selectedItems(sale) }
  // The plan gets only the active sale, with everything else as `pos` has it.
  const plan = planReturn(request, { ...pos, transactions: [sale] }, resolveActiveTerminalSlot(pos), new Date())
  return 'record' in plan ? plan.record : undefined
}

function setQuantity(index: number, key: string, wanted: number, remaining: number): void {
  if (remaining <= 0) return
  const qty = clampQuantity(wanted, remaining)
  quantityField(index).value = String(qty)
  takeQuantity(key, qty)
}

/**
 * An unticked line keeps its quantity in the field alone, and `toggleItemSelection` reads it from
 * there once it is ticked.
 */
function takeQuantity(key: string, qty: number): void {
  const selected = selection.returSelectedItems[key]
  if (selected) selected.qty = qty
  recalcReturRefund()
}

function quantityField(index: number): HTMLInputElement {
  return drawn(`vel-retur-qty-${index}`, HTMLInputElement)
}
