/*
 * Runs the layouts through the builder and checks what their bytes put on paper, as slipsOf reads
 * it back. One table of sample records feeds both a snapshot on 58 mm paper and a sweep over two
 * paper widths with huge amounts and names of growing length. Small cases then pin down single
 * fallbacks, and the last test compares raw bytes, since lengths inside printer commands don't
 * show in the text. The clock stands still for the whole run, because some slips print the current
 * date or time.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { flat, slipsOf } from '../../../test/support/paper.js'
import { EscPosBuilder as build } from '../escpos_builder.js'

// This moment is still 17:30 of 4 July in UTC, so a slip that took its date from UTC would print
// the day before the one expected below. Only Date is faked, which leaves real timers to the test
// runner.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-07-05T00:30:09+07:00') })
afterAll(() => vi.useRealTimers())

/**
 * The time has dots, as the id-ID locale writes it; the sale receipt turns it into "14:05".
 */
const head = { storeName: 'Toko Sari', date: '2026-07-05', time: '14.05.33', cashierName: 'Sari', shift: '2' }

/** Every document, with the amounts that `rp` makes of ordinary ones and the names that `name` makes. */
function documents(rp = (amount: number) => amount, name = (text: string) => text) {
  // Runs each value of a record through `rp`. Quantities, points and percentages are kept out of
  // it, since they aren't printed as rupiah.
  const amounts = (record: Record<string, number>) =>
    Object.fromEntries(Object.entries(record).map(([key, amount]) => [key, rp(amount)]))
  const items = [
    { name: name('Mie Goreng'), unit: name('dus'), qty: 10, tier: 'B', ...amounts({ price: 3200, subtotal: 32_000 }) },
  ]
  // The amounts agree with one another: 32000 less 2000 is 30000, and the tax is contained in
  // that, as 30000 × 11 / 111 rounds to 2973.
  const sale = {
    ...head,
    storeTagline: 'Murah dan lengkap',
    storePhone: '0812',
    invoiceNumber: 'TRX-K1-20260705-0123456789',
    items,
    discountLabel: name('Promo'),
    taxMode: 'INCLUSIVE',
    taxLabel: name('PPN'),
    taxPercent: 11,
    ...amounts({ subtotal: 32_000, discountAmount: 2000, tax: 2973, grandTotal: 30_000 }),
  }
  // Shared by the closing slip and the daily recap, which read the same field names for the
  // drawer.
  const drawer = {
    ...head,
    ...amounts({
      initialCash: 200_000,
      cashSales: 175_000,
      kasbonCashIn: 10_000,
      supplierReturnCashIn: 4000,
      qrisSales: 40_000,
      edcSales: 9000,
      kasbonSales: 8000,
      cashDropAmount: 50_000,
      drawerExpenseAmount: 5000,
      expectedCash: 131_000,
    }),
  }
  const member = { name: name('Rina'), pointsRedeemed: 1000, pointsEarned: 145, totalPoints: 1200 }
  // Pairs of a builder method and its record. The second sale pays 1000 of 30000 in points and
  // 9000 down, which leaves a debt of 20000. In the closing slip the minus of `diff` stands
  // outside `rp`, so it stays a shortage whatever amount `rp` returns.
  return [
    [
      build.buildTransactionReceipt,
      { ...sale, paymentMethod: 'CASH', ...amounts({ cashTendered: 50_000, changeAmount: 20_000 }) },
    ],
    [
      build.buildTransactionReceipt,
      {
        ...sale,
        paymentMethod: 'KASBON+POIN',
        kasbonDueDate: '2026-07-19',
        member,
        ...amounts({ pointDiscount: 1000, payableAmount: 29_000, kasbonDp: 9000 }),
      },
    ],
    [
      build.buildKlerkReceipt,
      {
        ...drawer,
        id: 'KLR-1',
        trxCount: 12,
        ...amounts({ cashRefunds: 3000, physicalTotal: 116_000 }),
        diff: -rp(15_000),
      },
    ],
    [
      build.buildReturReceipt,
      {
        ...head,
        id: 'RET-1',
        originalTrxId: 'TRX-1',
        items,
        ...amounts({ totalRefund: 32_000, cashRefundAmount: 12_000, kasbonCreditAmount: 20_000 }),
      },
    ],
    [build.buildCashDropReceipt, { ...head, id: 'CDR-1', amount: rp(50_000), notes: 'Setor ke brankas belakang' }],
    [
      build.buildLpbReceipt,
      {
        ...head,
        id: 'LPB-1',
        supplierName: name('PT Sumber Pangan Jaya'),
        operator: 'Dewi',
        items,
        totalValue: rp(32_000),
      },
    ],
    [
      build.buildRepackReceipt,
      {
        ...head,
        id: 'RPK-1',
        sourceProductName: name('Gula 50 kg'),
        sourceQty: 2,
        sourceUnit: name('sak'),
        targetProductName: 'Gula 1 kg',
        targetQty: 100,
        ...amounts({
          sourceCostPrice: 650_000,
          appliedCostPrice: 13_100,
          totalPackagingCost: 10_000,
          totalCost: 1_310_000,
        }),
      },
    ],
    [
      build.buildSalesReport,
      {
        ...head,
        trxCount: 12,
        ...amounts({
          omzet: 230_000,
          cashSales: 175_000,
          kasbonDpAmount: 9000,
          kasbonCashIn: 10_000,
          qrisAmount: 40_000,
          edcAmount: 4000,
          transferAmount: 5000,
          kasbonAmount: 8000,
          refundTotal: 2000,
        }),
      },
    ],
    [
      build.buildDailyRecap,
      {
        ...drawer,
        trxCount: 12,
        ...amounts({ totalTurnover: 229_000, ownerExpenseAmount: 70_000, refundTotal: 3000 }),
      },
    ],
    [build.buildNativeLabel, { ...head, name: name('Kopi Susu'), barcode: '8991002101234', price: rp(12_500) }],
  ] as const
}

/**
 * The paper goes both to the layout and to slipsOf, because the bytes have to be read back at the
 * width they were laid out for.
 */
const printAll = (all: ReturnType<typeof documents>, paper: string) =>
  all.flatMap(([layout, record]) => slipsOf(layout(record, paper), paper))

test('every document on 58 mm paper', async () => {
  // These two take no record, so they can't be in the table of documents.
  const codes = [build.buildTestReceipt(), build.buildQrisReceipt('Toko Sari', 'ID102', '000201')]
  const slips = [...printAll(documents(), '58mm'), ...codes.flatMap((bytes) => slipsOf(bytes))]
  // The assertion is a promise: without the await a mismatch could go unreported. A wanted change
  // of a layout needs the snapshot file updated too.
  await expect(`${slips.join('\n\n✂\n\n')}\n`).toMatchFileSnapshot('slips_58mm.txt')
})

test.for(['58mm', '80mm'])('no amount is cut or broken on %s, whatever its size and the names beside it', (paper) => {
  // Counts the amounts on each slip. A line break right after "Rp" doesn't match, so an amount
  // torn there lowers the count.
  const count = (slips: string[]) => slips.map((slip) => slip.match(/Rp /g)?.length)
  // The wide paper with ordinary amounts sets the measure for both widths, as neither paper nor
  // size may change how many amounts a slip shows.
  const ordinary = count(printAll(documents(), '80mm'))
  // Going up one character at a time puts the end of a name at each column in turn, and 60 is
  // beyond the 48 columns of the wide paper.
  for (let length = 1; length <= 60; length++) {
    const slips = printAll(
      documents(
        () => 999_999_999,
        () => 'Nama panjang '.repeat(5).slice(0, length),
      ),
      paper,
    )
    expect(count(slips)).toEqual(ordinary)
    // Finds lines where "Rp" isn't followed by the full amount. Zero is let through because a down
    // payment as large as the debt leaves "Rp 0" owed.
    expect(slips.join('\n').match(/.*Rp(?! 999\.999\.999| 0\b).*/g)).toBeNull()
  }
})

// Each case has a builder, a record with just the fields it needs, and the text expected once rows
// are joined by single spaces. The first has a down payment of 80000 on a debt of 50000, which is
// capped and leaves 0. The label code of 15 digits is printed as text because 58 mm paper takes 14
// as a barcode.
test.for([
  [
    build.buildTransactionReceipt,
    { paymentMethod: 'KASBON', payableAmount: 50_000, kasbonDp: 80_000 },
    'DP Tunai (KASBON): Rp 50.000 Sisa Piutang: Rp 0',
  ],
  [build.buildTransactionReceipt, { invoiceNumber: 'A', date: '5/7/2026' }, 'No: A 5/7/2026'],
  [build.buildKlerkReceipt, { variance: 0, diff: 2000 }, 'Selisih Kas: SESUAI (0)'],
  [build.buildKlerkReceipt, { initialCash: 5000, recordedCash: 0 }, 'Rp 5.000 Modal Tercatat: Rp 0 Total'],
  [build.buildKlerkReceipt, { diff: 2000 }, 'Selisih Kas: LEBIH (+Rp 2.000)'],
  [build.buildReturReceipt, { total: 5000 }, 'TOTAL RETUR: Rp 5.000 Pengembalian Dana: TUNAI ='],
  [build.buildCashDropReceipt, { cashierName: 'Sari' }, 'Kasir: Sari -'],
  [build.buildLpbReceipt, { totalValue: 0, grandTotal: 9000 }, 'TOTAL TAGIHAN: Rp 0'],
  [build.buildLpbReceipt, { paymentType: 'TUNAI', note: '[DIBATALKAN] Oleh Budi' }, 'Status Bayar: DIBATALKAN'],
  [build.buildDailyRecap, {}, 'Cetak: 2026-07-05 00:30'],
  [
    build.buildNativeLabel,
    { storeName: 'Toko Serba Ada Sejahtera Abadi' },
    'TOKO SERBA ADA SEJAHTERA ABADI 05/07/2026',
  ],
  [build.buildNativeLabel, { name: 'Kue', barcode: 'KUÉ-1' }, 'Kue KUÉ-1 Rp 0'],
  [build.buildNativeLabel, { name: 'Kue', barcode: '1'.repeat(15) }, 'Kue 111111111111111 Rp 0'],
  [
    build.buildSalesReport,
    { period: '7 hari s.d. 5/7/2026' },
    `PENJUALAN *** ${'='.repeat(32)} Periode: 7 hari s.d. 5/7/2026 Kasir`,
  ],
] as const)('case %#', ([layout, record, printed]) => {
  expect(flat(slipsOf(layout(record)).join())).toContain(printed)
})

test('a long name, address, footer or note is broken between its words', () => {
  // With 41 characters this can't fit on a line of 32, so each place that prints it has to break
  // it.
  const text = 'Toko Sumber Rejeki Makmur Sejahtera Abadi'
  const record = { storeName: text, storeAddress: text, receiptFooter: text, sourceProductName: text, notes: text }
  for (const layout of [build.buildTransactionReceipt, build.buildKlerkReceipt, build.buildRepackReceipt]) {
    const paper = flat(slipsOf(layout(record)).join()).toLowerCase()
    // Wherever the first two words appear, the full text has to follow with its words whole. Two
    // complete prints split the paper into three pieces either way, while one that is cut or
    // broken inside a word makes the counts differ. Lower case evens out the slips that print the
    // store name in capitals.
    expect(paper.split(text.toLowerCase())).toHaveLength(paper.split('toko sumber').length)
  }
})

test('barcodes and QR codes carry their true length', () => {
  // The brace is doubled and "{B" goes before it, so three characters become six, and the length
  // byte before them has to say 6.
  expect(build.buildNativeLabel({ sku: 'A{1' }, '58mm', 'sticker').join(' ')).toContain(
    '29 104 42 29 119 2 29 72 2 29 102 1 29 107 73 6 123 66 65 123 123 49 10',
  )
  // The header of the payload carries 47 and 1, which is 47 + 256 = 303: the 300 characters and
  // three bytes of the command.
  expect(build.buildQrisReceipt('', '', 'A'.repeat(300), '80mm').join(' ')).toContain(
    '29 40 107 4 0 49 65 50 0 29 40 107 3 0 49 67 7 29 40 107 3 0 49 69 49 29 40 107 47 1 49 80 48 65',
  )
})
