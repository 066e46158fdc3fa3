/*
 * Lays out the two slips for stock: goods received from a supplier, and a product repacked into
 * another. The first follows the usual path of openSlip, item rows, total and signatures. The
 * second builds its own head, then writes source and target through one function driven by
 * REPACK_SIDES, and joins the first again at closeSlip.
 */
import { isCancelledRecord } from '../../domain/index.js'
import { EscPosWriter } from '../escpos/escpos_writer.js'
import { Fields } from '../fields.js'
import { closeSlip, momentOf, money, OFFICIAL, openSlip, storeNameOf, writeItem, writeTotal } from './slip_parts.js'

/**
 * The keys are also the prefixes of the record's fields, so `source` leads to `sourceUnit` and
 * `sourceQty`; renaming one would read other fields. The cost fields don't follow that pattern and
 * are named here. Both cost labels are padded to 7 characters to line up with "Nama : ".
 */
const REPACK_SIDES = {
  source: { heading: '1. BAHAN ASAL (DIPOTONG):', sign: '-', costLabel: 'Modal: ', costKey: 'sourceCostPrice' },
  target: { heading: '2. HASIL REPACK (DITAMBAH):', sign: '+', costLabel: 'HPP  : ', costKey: 'appliedCostPrice' },
} as const

export function layoutLpbSlip(record: object, paper = '58mm'): Uint8Array {
  const lpb = new Fields(record)
  const supplier = lpb.text('supplierName', 'supplier')
  const operator = lpb.text('operator', 'receivedBy')
  const slip = openSlip(paper, storeNameOf(lpb), 'BUKTI PENERIMAAN BARANG (LPB)')
  slip.fittingRow(`No: ${lpb.text('invoiceNo', 'invoiceNumber', 'id') || 'INV-001'}`, lpb.text('date'))
  // The supplier is shortened for this row only; the signature below gets the full name.
  slip.fittingRow(`Supplier: ${supplier.slice(0, 16) || '-'}`, `Petugas: ${operator || 'Admin'}`)
  slip.horizontalRule()
  for (const item of lpb.list('items')) {
    const cost = money(item.amount('costPrice', 'buyPrice', 'price'))
    const reckoning = `${item.amount('qty')} ${item.text('unit') || 'pcs'} x ${cost}`
    writeItem(slip, item.text('name') || 'Produk', reckoning, item.amount('subtotal'))
  }
  // A given total of 0 stands: with a totalValue of 0 and a grandTotal of 9000 the slip says "Rp
  // 0".
  writeTotal(slip, 'TOTAL TAGIHAN:', lpb.given('totalValue', 'totalAmount', 'grandTotal') ?? 0)
  const payment = lpb.text('paymentStatus', 'paymentType') || 'LUNAS'
  // Cancellation outranks the payment: a record paid as TUNAI whose note starts with
  // "[DIBATALKAN]" prints DIBATALKAN.
  slip.fittingRow('Status Bayar:', isCancelledRecord(record) ? 'DIBATALKAN' : payment)
  return closeSlip(slip, {
    leftHeader: 'Pengirim,',
    rightHeader: 'Penerima,',
    leftRole: supplier || 'Supplier',
    rightRole: operator || 'Petugas',
    printedAt: lpb.text('date'),
  })
}

export function layoutRepackSlip(record: object, paper = '58mm'): Uint8Array {
  const repack = new Fields(record)
  const [address, operator] = [repack.text('storeAddress'), repack.text('operator')]
  const slip = new EscPosWriter(paper).init().alignCenter().bold()
  // The head isn't made by openSlip, because the address goes between the store name and the
  // title, and the store name has a fallback of its own.
  slip.paragraph((repack.text('storeName') || 'TOKO KASIR').toUpperCase())
  if (address) slip.bold(false).paragraph(address)
  slip.horizontalRule().bold().line('BUKTI REPACKING PRODUK').bold(false).paragraph(repack.text('id'))
  slip.horizontalRule().alignLeft()
  // The trim drops the blank left after the colon when the record has neither date nor time.
  slip.line(`Waktu    : ${momentOf(repack)}`.trim()).line(`Petugas  : ${operator || 'Kasir'}`)
  writeRepackSide(slip.horizontalRule(), repack, 'source')
  writeRepackSide(slip.horizontalRule('.'), repack, 'target')
  slip.horizontalRule('.').line(`Biaya Kemasan : ${money(repack.amount('totalPackagingCost'))}`)
  slip
    .bold()
    .line(`Total Modal   : ${money(repack.amount('totalCost'))}`)
    .bold(false)
  slip
    .horizontalRule()
    .alignCenter()
    .paragraph(`Catatan: ${repack.text('notes') || '-'}`)
  return closeSlip(slip, {
    leftHeader: 'Petugas,',
    rightHeader: 'Pemeriksa,',
    leftRole: operator || 'Petugas',
    rightRole: OFFICIAL,
    printedAt: momentOf(repack),
  })
}

/**
 * Writes one half of the repacking. The unit, "pcs" if none is given, serves both the quantity and
 * the cost per unit, and the sign tells stock taken from stock added: "-2 sak" against "+100 pcs".
 */
function writeRepackSide(slip: EscPosWriter, repack: Fields, side: keyof typeof REPACK_SIDES): void {
  const { heading, sign, costLabel, costKey } = REPACK_SIDES[side]
  const unit = repack.text(`${side}Unit`) || 'pcs'
  slip.bold().line(heading).bold(false)
  slip.paragraph(`Nama : ${repack.text(`${side}ProductName`) || '-'}`)
  slip.line(`Kode : ${repack.text(`${side}Barcode`) || '-'}`)
  slip.line(`Qty  : ${sign}${repack.amount(`${side}Qty`)} ${unit}`)
  slip.paragraph(`${costLabel}${money(repack.amount(costKey))} / ${unit}`)
}
