/*
 * Lays out three slips that get signed: the closing of a till, a customer's refund and a cash
 * drop. Each reads its record through Fields, opens a slip, writes its rows and ends in a
 * signature footer. The closing and the drop share the footer of a handover, while a refund is
 * signed by the cashier and the customer. Amounts are printed as recorded; the cash part of a
 * refund is worked out here when the record doesn't give it.
 */
import type { EscPosWriter } from '../escpos/escpos_writer.js'
import { Fields } from '../fields.js'
import {
  type AmountRow,
  closeSlip,
  momentOf,
  money,
  OFFICIAL,
  openSlip,
  storeNameOf,
  writeAmountRows,
  writeItem,
  writeTotal,
} from './slip_parts.js'

/**
 * The signs tell the reader how a row bears on the drawer's target. The target itself is read from
 * `expectedCash`, so changing a sign here changes the print and not the sum.
 */
const CLOSING_ROWS: readonly AmountRow[] = [
  ['Pelunasan Kasbon Tunai:', 'kasbonCashIn', '+'],
  ['Pelunasan Kasbon Bank:', 'kasbonBankIn'],
  ['Retur Supplier Tunai:', 'supplierReturnCashIn', '+'],
  ['Total QRIS:', 'qrisSales'],
  ['Total EDC/Transfer:', 'edcSales'],
  ['Piutang Kasbon:', 'kasbonSales'],
  ['Setor Kas (Cash Drop):', 'cashDropAmount', '-'],
  ['Pengeluaran (Laci):', 'drawerExpenseAmount', '-'],
  ['Retur Tunai:', 'cashRefunds', '-'],
  ['Sudah di Modal Awal:', 'cashInFloat', '-'],
  ['Diambil dari Modal:', 'cashRefundShortfall'],
]

/** What parts the refund from the prices of its goods. */
const REFUND_ROWS: readonly AmountRow[] = [
  ['Pajak:', 'taxShare', '+'],
  ['Potongan Diskon:', 'discountShare', '-'],
  ['Potongan Poin:', 'pointShare', '-'],
]

/**
 * A method that isn't in this map is printed by its own code.
 */
const REFUND_METHODS: ReadonlyMap<string, string> = new Map([['KASBON_CREDIT', 'POTONG KASBON']])

export function layoutKlerkSlip(record: object, paper = '58mm'): Uint8Array {
  const closing = new Fields(record)
  const count = closing.given('totalTrxCount', 'trxCount') ?? 0
  const slip = openSlip(paper, storeNameOf(closing), 'LAPORAN TUTUP KASIR (KLERK)')
  slip.fittingRow(`ID: ${closing.text('id', 'klerkId') || 'KLR-001'}`, momentOf(closing))
  slip.fittingRow(`Kasir: ${cashierOf(closing)}`, `Shift: ${closing.text('shift') || '1'}`)
  slip.fittingRow(`Terminal: ${closing.text('terminal') || 'K1'}`, `Trx: ${count}`)
  slip.horizontalRule()
  slip.fittingRow('Modal Awal (Kas Laci):', money(closing.amount('initialCash')))
  // Tested against undefined because a recorded float of 0 beside an opening cash of 5000 is worth
  // showing, and a row of AmountRow would drop it.
  const recordedCash = closing.given('recordedCash')
  if (recordedCash !== undefined) slip.fittingRow('Modal Tercatat:', money(recordedCash))
  slip.fittingRow('Total Penjualan Tunai:', money(closing.amount('cashSales')))
  writeAmountRows(slip, closing, CLOSING_ROWS)
  slip.horizontalRule().bold()
  slip.fittingRow('Target Kas Laci:', money(closing.amount('expectedCash')))
  slip.fittingRow('Kas Fisik Dihitung:', money(closing.amount('physicalCash', 'physicalTotal')))
  // The first field that is given wins even when it is 0: a variance of 0 with a diff of 2000
  // prints "SESUAI (0)". The difference isn't worked out from the two rows above.
  slip.fittingRow('Selisih Kas:', varianceText(closing.given('variance', 'diff') ?? 0))
  // The bold print began at the rule above the target and has to end before the signatures.
  return closeHandover(slip.bold(false), closing)
}

export function layoutReturSlip(record: object, paper = '58mm'): Uint8Array {
  const retur = new Fields(record)
  const cashier = retur.text('cashier', 'cashierName') || 'Kasir'
  // The total is taken once, since both the total row and the split into cash and credit below
  // rely on it.
  const total = retur.amount('totalRefund', 'grandTotal', 'total')
  const slip = openSlip(paper, storeNameOf(retur), 'BUKTI RETUR PENJUALAN')
  slip.fittingRow(`No Retur: ${retur.text('id', 'returId') || 'RET-001'}`, retur.text('date'))
  slip.fittingRow(`Ref Faktur: ${retur.text('originalTrxId', 'invoiceNumber') || '-'}`, `Kasir: ${cashier}`)
  slip.horizontalRule()
  for (const item of retur.list('items')) {
    const reckoning = `${item.amount('qty')} x ${money(item.amount('price'))}`
    writeItem(slip, item.text('name') || 'Produk', reckoning, item.amount('subtotal'))
  }
  writeAmountRows(slip, retur, REFUND_ROWS)
  writeTotal(slip, 'TOTAL RETUR:', total)
  const method = retur.text('refundMethod') || 'TUNAI'
  slip.fittingRow('Pengembalian Dana:', REFUND_METHODS.get(method) ?? method)

  // What pays off a debt isn't handed out: the customer signs for each part.
  const credited = retur.amount('kasbonCreditAmount')
  // The split appears only if something was credited. Without a recorded cash part the rest counts
  // as cash: a total of 32000 with 20000 credited gives 12000. A recorded cash part of 0 is kept.
  if (credited > 0) {
    slip.fittingRow('Refund Tunai:', money(retur.given('cashRefundAmount') ?? total - credited))
    slip.fittingRow('Potong kasbon:', money(credited))
  }
  return closeSlip(slip, {
    leftHeader: 'Kasir,',
    rightHeader: 'Pelanggan,',
    leftRole: cashier,
    rightRole: 'Pelanggan',
    printedAt: retur.text('date'),
  })
}

export function layoutCashDropSlip(record: object, paper = '58mm'): Uint8Array {
  const drop = new Fields(record)
  // When this is empty, the `&&` below hands on the empty text and the right side of the row stays
  // blank.
  const shift = drop.text('shift')
  const slip = openSlip(paper, storeNameOf(drop), 'BUKTI SETOR KAS (CASH DROP)')
  slip.fittingRow(`ID: ${drop.text('id') || 'CDP-001'}`, momentOf(drop))
  // A signed proof names no shift rather than a wrong one.
  slip.fittingRow(`Kasir: ${cashierOf(drop)}`, shift && `Shift: ${shift}`)
  writeTotal(slip, 'NOMINAL SETOR:', drop.amount('amount'))
  // "Keterangan:" takes 11 columns, so 18 characters of note still fit on one line of 32: "Setor
  // ke brankas belakang" becomes "Setor ke brankas b".
  slip.fittingRow('Keterangan:', (drop.text('notes', 'reason') || '-').slice(0, 18))
  return closeHandover(slip, drop)
}

function cashierOf(record: Fields): string {
  return record.text('cashierName') || 'Kasir'
}

/**
 * A shortage is negated before it is formatted, so that its minus stands before the currency:
 * -15000 gives "KURANG (-Rp 15.000)".
 */
function varianceText(variance: number): string {
  if (variance === 0) return 'SESUAI (0)'
  return variance > 0 ? `LEBIH (+${money(variance)})` : `KURANG (-${money(-variance)})`
}

/**
 * The cashier hands the cash over on the left and the official receives it on the right. This also
 * ends the slip and returns its bytes, so nothing can be written after it.
 */
function closeHandover(slip: EscPosWriter, record: Fields): Uint8Array {
  return closeSlip(slip, {
    leftHeader: 'Diserahkan,',
    rightHeader: 'Diterima,',
    leftRole: cashierOf(record),
    rightRole: OFFICIAL,
    printedAt: momentOf(record),
  })
}
