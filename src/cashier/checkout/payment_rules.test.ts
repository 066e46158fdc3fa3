/*
 * Runs settlePayment against one bill of Rp 45.000: first the payments it accepts with their code
 * and sums, then the refusals with their exact messages, and last the right to give credit and the
 * tidying of typed details.
 */
import { describe, expect, it } from 'vitest'
import { resolvePointsRules } from '../../domain/index.js'
import { type Bill, type PaymentRequest, settlePayment } from './payment_rules.js'

/**
 * At 10 rupiah a point, 500 points take 5,000 off and 4,500 points cover the whole bill.
 */
const bill: Bill = {
  grandTotal: 45_000,
  pointsRules: resolvePointsRules({ pointValueRupiah: 10 }),
  mayGiveCredit: true,
}
/**
 * Untidy on purpose: the spaces and the +62 prefix have to be gone from the settled credit.
 */
const kasbon: PaymentRequest = { paymentMethod: 'kasbon', kasbonName: ' Joko ', kasbonPhone: '+62 857-1111-2222' }

describe('a payment of Rp 45.000', () => {
  // Some rows hold a rule of their own. A discount without points is ignored, 9,000 points are
  // capped at the bill and leave no change from the cash, and a down payment of 4,999.6 is rounded
  // to 5,000.
  it.each<[PaymentRequest, code: string, payable: number, tender: number, change: number]>([
    [{ cashTendered: 50_000 }, 'CASH', 45_000, 50_000, 5000],
    [{ paymentMethod: 'tunai', cashTendered: 45_000, pointDiscount: 9000 }, 'TUNAI', 45_000, 45_000, 0],
    [{ paymentMethod: 'qris', cashTendered: 100_000 }, 'QRIS', 45_000, 45_000, 0],
    [{ paymentMethod: 'qris', pointsRedeemed: 500 }, 'QRIS+POIN', 40_000, 40_000, 0],
    [{ paymentMethod: 'qris+poin', pointsRedeemed: 100 }, 'QRIS+POIN', 44_000, 44_000, 0],
    [{ cashTendered: 10_000, pointsRedeemed: 9000 }, 'POIN', 0, 0, 0],
    [{ ...kasbon, cashTendered: 99_000, kasbonDp: 4999.6 }, 'KASBON', 45_000, 5000, 0],
    [{ ...kasbon, pointsRedeemed: 500 }, 'KASBON+POIN', 40_000, 0, 0],
  ])('%o is %s', (request, paymentMethod, payableAmount, cashTendered, changeAmount) => {
    expect(settlePayment(request, bill)).toMatchObject({
      payment: { paymentMethod, payableAmount, cashTendered, changeAmount },
    })
  })

  // Each row breaks the rule that its message names. The phone fails with 7 digits, and the 99
  // points are refused before the missing debtor is noticed.
  it.each<[PaymentRequest, string]>([
    [{ cashTendered: 40_000 }, 'Uang bayar kurang Rp 5.000'],
    [{ cashTendered: Number.NaN }, 'Uang bayar kurang Rp 45.000'],
    [{ paymentMethod: 'kasbon', pointsRedeemed: 99 }, 'Minimal penukaran poin adalah 100 poin.'],
    [{ paymentMethod: 'kasbon', kasbonName: 'J ' }, 'Nama pelanggan wajib diisi untuk transaksi Kasbon.'],
    [{ ...kasbon, kasbonPhone: '0857-111' }, 'Nomor WhatsApp pelanggan minimal 8 digit untuk Kasbon.'],
    [{ ...kasbon, pointsRedeemed: 4500 }, 'Sisa tagihan Rp 0 tidak perlu menggunakan Kasbon.'],
    [{ ...kasbon, kasbonDp: 45_000 }, 'DP sama dengan atau melebihi tagihan. Gunakan pembayaran Tunai.'],
  ])('%o is refused', (request, message) => {
    expect(settlePayment(request, bill)).toEqual({ success: false, message })
  })

  it('on credit needs the right, and tidies what was typed', () => {
    expect(settlePayment(kasbon, { ...bill, mayGiveCredit: false })).toMatchObject({
      message: expect.stringMatching(/^Akses Kasbon ditolak/),
    })
    // A due date that isn't written as year, month and day is dropped and doesn't stop the sale.
    expect(settlePayment({ ...kasbon, kasbonDueDate: 'besok' }, bill)).toMatchObject({
      payment: { credit: { name: 'Joko', phone: '085711112222', dp: 0, dueDate: null } },
    })
  })
})
