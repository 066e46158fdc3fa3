/*
 * Builds the stored records of one trading day as options for a test shop. Shared bases for time,
 * debt, payment and sale are spread into the records first, and each record then adds or overrides
 * its own fields, so the order within a literal matters. Records refer to each other by calling
 * `id` with the same kind and number, and lists of several run from the highest number down.
 */
import { formatLocalIsoDate, type ProductRecord } from '../../src/domain/index.js'
import type { ShopOptions } from './device.js'
import { gula, kopi, member, mie, owner, STORE_ID } from './samples.js'

/** A day with one of everything that a report counts, and a sale of ten days before. The owner is signed in. */
export function tradingDay(): ShopOptions {
  // Taken once, so that all of today's records share the same date and `createdAt` even if the
  // clock moves on meanwhile.
  const today = moment(0)
  // Belongs to sale 4, the one paid by KASBON, and must keep its number. The name holds a comma
  // and double quotes, which a CSV file has to quote.
  const debt = { trxId: id('TRX', 4), memberId: member.id, memberName: 'Rina, "Bu RT"', ...today }
  // Each payment points to debt 1 and replaces only its own id, amount and method. The one of
  // 20,000 marked `isDp` equals the `dpAmount` of that debt.
  const paid = { ...debt, kasbonId: id('KBN', 1), klerkId: null }
  // Sale 1 spreads `moment(10)` after this and names KLR 1, so it alone leaves today and has a
  // `klerkId`.
  const sale = { ...today, cashier: 'Sari', cashierNik: '1001', klerkId: null }
  return {
    user: owner,
    members: [member],
    transactions: [
      { ...sale, id: id('TRX', 6), items: [line(kopi, 2)], paymentMethod: 'CASH', totalCost: 7000 },
      { ...sale, id: id('TRX', 5), items: [line(gula, 2)], paymentMethod: 'QRIS' },
      { ...sale, id: id('TRX', 4), items: [line(mie, 20)], paymentMethod: 'KASBON', kasbonDp: 20_000 },
      {
        ...sale,
        id: id('TRX', 3),
        items: [line(kopi, 4)],
        paymentMethod: 'CASH+POIN',
        pointDiscount: 2000,
        totalCost: 14_000,
      },
      { ...sale, id: id('TRX', 2), items: [line(gula, 1)], paymentMethod: 'TRANSFER' },
      { ...sale, ...moment(10), id: id('TRX', 1), items: [line(mie, 2)], paymentMethod: 'CASH', klerkId: id('KLR', 1) },
    ],
    kasbonRecords: [{ ...debt, id: id('KBN', 1), principalAmount: 70_000, dpAmount: 20_000, dueDate: '2099-01-01' }],
    kasbonPayments: [
      { ...paid, id: id('KBP', 3), amount: 5000, paymentMethod: 'qris' },
      { ...paid, id: id('KBP', 2), amount: 10_000, paymentMethod: 'cash' },
      { ...paid, id: id('KBP', 1), amount: 20_000, paymentMethod: 'cash', isDp: true },
    ],
    returns: [
      { ...today, id: id('RET', 1), originalTrxId: id('TRX', 6), reason: 'Salah beli', items: [line(kopi, 1)] },
    ],
    mutations: [
      { ...today, id: id('MUT', 2), type: 'SO_MINUS', productId: mie.id, productName: mie.name, qty: 2 },
      { ...today, id: id('MUT', 1), type: 'ADJUST', productId: gula.id, qty: -9 },
    ],
    wasteRecords: [{ ...today, id: id('WST', 1), productId: kopi.id, qty: 1, costPrice: 3500, totalLoss: 3500 }],
    expenses: [
      { ...today, id: id('EXP', 3), amount: 6000, source: 'DRAWER' },
      { ...today, id: id('EXP', 2), amount: 50_000, source: 'OWNER' },
      { ...today, id: id('EXP', 1), amount: 9000, source: 'DRAWER', status: 'VOID' },
    ],
    cashDrops: [{ ...today, id: id('CDP', 1), timestamp: today.createdAt, amount: 25_000 }],
    supplierReturns: [
      { ...today, id: id('SRT', 2), totalClaim: 8000, status: 'COMPLETED', compensationType: 'CASH_DRAWER' },
      { ...today, id: id('SRT', 1), totalClaim: 999, status: 'PENDING', compensationType: 'CASH_DRAWER' },
    ],
    lpbRecords: [
      {
        ...today,
        id: id('LPB', 2),
        supplierName: 'CV Maju',
        invoiceNo: 'F-2',
        items: [{ ...line(mie, 10), subtotal: 24_000 }],
      },
      { ...today, id: id('LPB', 1), note: '[DIBATALKAN]', items: [{ ...line(gula, 1), subtotal: 13_000 }] },
    ],
    klerkHistory: [{ ...moment(10), id: id('KLR', 1), initialCash: 100_000, expectedCash: 7000, physicalCash: 6500 }],
    repackLogs: [{ ...moment(10), id: id('RPK', 1) }],
    attendance: [{ ...today, id: id('ABS', 1), nik: '1001' }],
  }
}

/**
 * With the same arguments it gives the same text: `id('TRX', 4)` is TRX, the store's id and 4,
 * joined by hyphens. A changed number must change wherever it is referred to.
 */
function id(kind: string, number: number): string {
  return `${kind}-${STORE_ID}-${number}`
}

/**
 * Copies price and cost from the product as they stand and works out no total; the LPB records add
 * their own `subtotal`.
 */
function line({ id: productId, name, barcode, price, costPrice }: ProductRecord, qty: number) {
  return { productId, name, barcode, price, costPrice, qty }
}

function moment(daysAgo: number) {
  // A day is 86,400,000 ms, so 10 goes back exactly 240 hours.
  const at = new Date(Date.now() - daysAgo * 86_400_000)
  // `time` is fixed, but `createdAt` follows the real clock and is in UTC: at 03:00 in Jakarta it
  // still names the day before.
  return { date: formatLocalIsoDate(at), time: '09:30:00', createdAt: at.toISOString(), synced: true }
}
