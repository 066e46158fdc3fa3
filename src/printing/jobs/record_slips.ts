/*
 * Turns a stored record into the bytes of a slip by adding what the layout needs and the record
 * may lack. The exported functions copy the record by spread, put the additions before or after
 * it, and hand the result to a layout function together with the paper. All but the receipt also
 * read the store, which defaults to the shared `pos` and can be passed in instead. None of them
 * changes the record it is given.
 */
import { formatDottedTimeWithSeconds, formatNumericDate, sanitizeStoreName } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import type { POSStore } from '../../store/state/pos_state.js'
import { Fields } from '../fields.js'
import { layoutCashDropSlip, layoutKlerkSlip, layoutReturSlip } from '../layouts/drawer_slips.js'
import { layoutSaleReceipt } from '../layouts/sale_receipt.js'
import { DEFAULT_STORE_NAME } from '../layouts/slip_parts.js'
import { layoutLpbSlip, layoutRepackSlip } from '../layouts/stock_slips.js'
import { resolveEffectiveCashierName, resolveEffectiveReceiptProfile } from '../receipt_profile.js'
import { countedFigures, shiftOfDrop } from './drawer_figures.js'
import { refundParts } from './refund_parts.js'

/* The slip of a stored record: its layout, with what the record itself doesn't carry. */

export function receiptSlip(record: object, paper: string): Uint8Array {
  const sale = new Fields(record)
  const grandTotal = sale.amount('grandTotal')
  // Later keys win: the receipt profile covers the record, and the fields below cover both. A
  // subtotal of 0 counts as missing and becomes the grand total, while `cashTendered` gives way
  // only on null or undefined.
  const receipt = {
    ...record,
    ...resolveEffectiveReceiptProfile(record),
    invoiceNumber: sale.text('invoiceNumber', 'id') || 'TRX-001',
    date: sale.text('date') || formatNumericDate(),
    time: sale.text('time') || formatDottedTimeWithSeconds(),
    cashierName: resolveEffectiveCashierName(sale.text('cashier', 'cashierName')),
    terminalSlot: sale.text('terminalSlot', 'terminalId'),
    items: sale.list('items').map(receiptItem),
    subtotal: sale.amount('subtotal') || grandTotal,
    cashTendered: sale.given('cashTendered') ?? grandTotal,
    paymentMethod: sale.text('paymentMethod').toUpperCase() || 'TUNAI',
  }
  return layoutSaleReceipt(receipt, paper)
}

export function returSlip(record: object, paper: string, state: POSStore = pos): Uint8Array {
  // The computed parts come last and replace fields of the same name in the record. A retur
  // without items yields no parts, so the record's own fields stay.
  return layoutReturSlip({ ...withStoreName(record, state), ...refundParts(new Fields(record), state) }, paper)
}

export function closingSlip(record: object, paper: string, state: POSStore = pos): Uint8Array {
  return layoutKlerkSlip({ ...withStoreName(record, state), ...countedFigures(new Fields(record), state) }, paper)
}

export function lpbSlip(record: object, paper: string, state: POSStore = pos): Uint8Array {
  // The current setting replaces a store name in the record here, unlike the slips that go through
  // `withStoreName`.
  return layoutLpbSlip({ ...record, storeName: state.settings.storeName }, paper)
}

export function repackSlip(record: object, paper: string, state: POSStore = pos): Uint8Array {
  // Spread before the record, the address from the settings serves only records that carry none.
  return layoutRepackSlip({ storeAddress: state.settings.storeAddress, ...withStoreName(record, state) }, paper)
}

export function cashDropSlip(record: object, paper: string, state: POSStore = pos): Uint8Array {
  const shift = shiftOfDrop(new Fields(record), state)
  return layoutCashDropSlip({ ...record, storeName: state.settings.storeName, shift }, paper)
}

function receiptItem(item: Fields): object {
  // A quantity that reads as 0 counts as 1. Without a stored subtotal, 3 pieces at 2,000 come to
  // 6,000.
  const [qty, price] = [item.amount('qty') || 1, item.amount('price')]
  const subtotal = item.given('subtotal') ?? qty * price
  return { name: item.text('name') || 'Item', qty, price, subtotal, tier: item.text('tier', 'appliedTier') }
}

function withStoreName(record: object, { settings }: POSStore): object {
  // The record's own name goes first, so a slip printed again keeps it after the setting has
  // changed.
  const storeName = sanitizeStoreName(new Fields(record).text('storeName') || settings.storeName, DEFAULT_STORE_NAME)
  return { ...record, storeName }
}
