/*
 * Compares whole messages, one for a debt that is partly paid and overdue, one for a debt that is
 * settled. Both start from the same account and use the fixed clock, by which the due date was
 * yesterday. A change of wording, spacing or order of lines fails here.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizeKasbonPaymentRecord, normalizeKasbonRecord } from './kasbon.js'
import { buildKasbonReminderText } from './kasbon_reminder.js'

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime('2026-07-05T02:15:30+07:00')
})
afterEach(() => vi.useRealTimers())

/**
 * The down payment is only on the account; no payment below is marked as one.
 */
const account = normalizeKasbonRecord({
  id: 'KBN-1',
  trxId: 'TRX-1',
  memberName: 'Bu Sari',
  principalAmount: 100_000,
  dpAmount: 30_000,
  dueDate: '2026-07-04',
  note: 'Titip di warung',
  date: '2026-07-01',
  time: '10:00:00',
})

/**
 * Takes the date from createdAt, so that the printed day and the sorting agree.
 */
const pay = (amount: number, createdAt: string, paymentMethod: string) =>
  normalizeKasbonPaymentRecord({ kasbonId: 'KBN-1', amount, createdAt, paymentMethod, date: createdAt.slice(0, 10) })

test('reminds of what is still owed', () => {
  // The later payment comes first on purpose, as the message has to list them by time. Paid are
  // 30,000 + 12,500 + 5000 = 47,500, which leaves 52,500.
  const payments = [pay(5000, '2026-07-03T04:00:00Z', 'retur_credit'), pay(12_500, '2026-07-02T04:00:00Z', 'cash')]
  // The second item lacks a name and a quantity, which gives "Produk" and one piece.
  const sale = {
    items: [
      { name: 'Beras 5 kg', qty: 2, price: 45_000 },
      { price: 10_000, subtotal: 10_000 },
    ],
  }
  const store = { storeName: 'Toko Maju', storeTagline: 'Murah', storeAddress: 'Jl. Melati 1', storePhone: '0811' }
  // The lines of the text stand at the margin because indentation would become part of it.
  expect(buildKasbonReminderText(account, payments, sale, store)).toBe(`*TOKO MAJU*
_Murah_
Jl. Melati 1
Telp/WA: 0811
------------------------------
*PENGINGAT TAGIHAN KASBON*
Pelanggan : Bu Sari
No. Struk : TRX-1
Tgl Nota  : 2026-07-01 10:00:00
Jatuh Tempo: 2026-07-04 (LEWAT TEMPO)
------------------------------
*Rincian Belanja:*
- Beras 5 kg (2 x Rp 45.000) = Rp 90.000
- Produk (1 x Rp 10.000) = Rp 10.000
------------------------------
*Rincian Pembayaran:*
Total Tagihan : Rp 100.000
DP Tunai      : Rp 30.000
Riwayat Cicilan:
  1. 2026-07-02 (Tunai): Rp 12.500
  2. 2026-07-03 (Potongan Retur): Rp 5.000
Total Terbayar: Rp 47.500
*Sisa Piutang : Rp 52.500*
Catatan: Titip di warung
------------------------------
Mohon kesediaannya untuk melunasi sisa tagihan sebesar Rp 52.500. Terima kasih.`)
})

test('proves that everything is paid', () => {
  // Without due date, note, sale and store those lines vanish and leave no gaps. The 30,000 down
  // and 70,000 by QRIS cover the debt.
  const text = buildKasbonReminderText({ ...account, dueDate: null, note: '' }, [
    pay(70_000, '2026-07-02T04:00:00Z', 'qris'),
  ])
  expect(text).toBe(`*TOKO*
------------------------------
*BUKTI LUNAS KASBON*
Pelanggan : Bu Sari
No. Struk : TRX-1
Tgl Nota  : 2026-07-01 10:00:00
------------------------------
*Rincian Pembayaran:*
Total Tagihan : Rp 100.000
DP Tunai      : Rp 30.000
Riwayat Cicilan:
  1. 2026-07-02 (QRIS): Rp 70.000
Total Terbayar: Rp 100.000
*Status       : LUNAS*
------------------------------
Terima kasih, tagihan kasbon Anda telah lunas.`)
})
