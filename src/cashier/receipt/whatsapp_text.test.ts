/*
 * Checks the chat text of a receipt, once as a whole message and then for the lines of a debt in
 * three states. Receipts and debts pass through the domain's own readers, so the tests write down
 * only some of the fields. The ledger handed in decides which balance the text reports.
 */
import { expect, it } from 'vitest'
import { normalizeKasbonPaymentRecord, normalizeKasbonRecord } from '../../domain/index.js'
import { readReceipt } from './receipt_data.js'
import { type Ledger, whatsAppText } from './whatsapp_text.js'

const NO_DEBTS: Ledger = { kasbonRecords: [], kasbonPayments: [] }

it('writes a receipt line by line', () => {
  // The amounts hang together: 4 x 5.000 is 20.000, less 2.000 is 18.000, less 1.500 for points is
  // 16.500, and 20.000 in cash leaves 3.500. The tax is the part contained in 18.000: 18.000 x 11
  // / 111, rounded to 1.784.
  const receipt = readReceipt({
    ...{ storeName: 'Toko Uji', storeTagline: 'Murah', storeAddress: 'Jl. Mawar 1', storePhone: '0271' },
    ...{ id: 'TRX-1', date: '2026-01-15', time: '09:30', cashier: 'Sari', terminalId: 'K2' },
    items: [{ name: 'Kopi A', qty: 4, price: 5000 }],
    ...{
      subtotal: 20_000,
      discountAmount: 2000,
      discountLabel: 'Promo Jumat',
      grandTotal: 18_000,
      pointDiscount: 1500,
    },
    ...{ tax: 1784, taxPercent: 11, taxMode: 'INCLUSIVE', cashTendered: 20_000, changeAmount: 3500 },
    member: { name: 'Rina', pointsRedeemed: 1500, pointsEarned: 82, totalPoints: 1082 },
  })
  expect(whatsAppText(receipt, NO_DEBTS)).toBe(`*TOKO UJI*
_Murah_
Jl. Mawar 1
Telp: 0271
--------------------------------
No: *TRX-1*
Waktu: 2026-01-15 09:30
Kasir: Sari (Meja K2)
--------------------------------
Kopi A
  4 x Rp 5.000 = *Rp 20.000*
--------------------------------
Subtotal: Rp 20.000
Promo Jumat: -Rp 2.000
Termasuk PPN (11%): Rp 1.784
*TOTAL: Rp 18.000*
Potongan Poin: -Rp 1.500
*Setelah Poin: Rp 16.500*
Bayar (CASH): Rp 20.000
Kembali: Rp 3.500
--------------------------------
Member: *Rina*
Poin Ditukar: -1.500 Poin
Poin Diperoleh: +82 Poin
Saldo Poin: *1.082 Poin*
--------------------------------
Terima kasih atas kunjungan Anda.`)
})

const debt = normalizeKasbonRecord({
  id: 'KBN-1',
  trxId: 'TRX-1',
  principalAmount: 100_000,
  dpAmount: 30_000,
  dueDate: '2026-02-01',
  note: 'Beras',
})
/**
 * One instalment on top of the 30.000 paid down, so 20.000 makes 50.000 paid and 70.000 settles
 * the debt.
 */
const paid = (amount: number): Ledger => ({
  kasbonRecords: [debt],
  kasbonPayments: [normalizeKasbonPaymentRecord({ kasbonId: debt.id, amount })],
})
/**
 * These terms stand only in the debt record, so the case without a ledger doesn't expect them.
 */
const TERMS = ['Jatuh Tempo: 2026-02-01', 'Catatan: Beras']

it.each([
  ['unknown here', NO_DEBTS, ['*Sisa Piutang: Rp 70.000*']],
  ['partly paid', paid(20_000), ['Total Terbayar: Rp 50.000', '*Sisa Piutang: Rp 50.000*', ...TERMS]],
  ['paid off', paid(70_000), ['Total Terbayar: Rp 100.000', '*Status Kasbon: LUNAS*', ...TERMS]],
])('shows a debt that is %s as it stands', (_, ledger, lines) => {
  const receipt = readReceipt({ id: 'TRX-1', grandTotal: 100_000, paymentMethod: 'KASBON', cashTendered: 30_000 })
  // The closing dashes pin the rule right after the last expected line, so an extra line in
  // between fails the test.
  expect(whatsAppText(receipt, ledger)).toContain(['DP Tunai (KASBON): Rp 30.000', ...lines, '---'].join('\n'))
})
