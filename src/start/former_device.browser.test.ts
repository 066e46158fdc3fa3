/*
 * Opens a device whose key-value store and object store already hold a shift in progress, then
 * checks that the till reads all of it as it stands: slot, price rules, points, drawer, cart,
 * stock agreement and debts. The run is made twice, the second time with an empty key-value store,
 * so that everything but the two carts has to come back from the object store. The expected
 * figures are worked out from the records below, and a change to one record usually moves several
 * of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openDevice } from '../../test/support/shop.js'
import {
  calculateDiscountAndTax,
  calculateKasbonBalance,
  calculatePointsEarned,
  normalizeDiscountTaxSettings,
  resolveActiveTerminalSlot,
  resolvePointsRules,
} from '../domain/index.js'
import { klerkRepository } from '../store/closing/klerk_repository.js'
import { posStore } from '../store/live/cart_store.js'
import { pos } from '../store/state/pos.js'
import { peekAgreement } from '../sync/stock/agreement.js'

/*
 * A till in the middle of a shift, with the names and words that shops' devices have it stored under. They are a format:
 * after an update the till goes on with what is there, so none of this may follow a change of the code.
 */

const STORE = 'STR-UJI1'
const store = { storeId: STORE }
/**
 * The discount comes off before the tax goes on: 10,000 less 10% is 9000, plus 11% is 9990. A
 * subtotal of 4000 is under the minimum spend of 5000, gets no discount and ends at 4440.
 */
const settings = {
  ...store,
  storeName: 'Toko Uji',
  terminalSlot: 'K2',
  ...{ taxEnabled: true, taxPercent: 11, taxMode: 'EXCLUSIVE' },
  ...{ autoDiscountEnabled: true, autoDiscountType: 'percent', autoDiscountValue: 10, autoDiscountMinSpend: 5000 },
  ...{ pointsPerSpend: 1000, pointsEarned: 2, pointValueRupiah: 10, minRedeemPoints: 50 },
}
const openedAt = '2026-07-04T09:00:00.000Z'
/**
 * The float has already taken in the cash drop CDP-1 as -2000, and its id is kept so that the drop
 * is not subtracted from the drawer a second time.
 */
const shift = {
  status: 'OPEN',
  shift: '2',
  initialCash: 200_000,
  cashierNik: '1001',
  cashierName: 'Sari',
  cashierRole: 'KASIR',
  terminalSlot: 'K2',
  openedAt,
  inFloat: { cash: -2000, ids: ['CDP-1'] },
}
/**
 * What the records of the shift have in common. The shiftOpenedAt equals the shift's openedAt and
 * ties them to it; a record may override it, as the cash drop does.
 */
const made = {
  ...store,
  date: '2026-07-04',
  time: '17:00:00',
  createdAt: '2026-07-04T10:00:00.000Z',
  timestamp: '2026-07-04T10:00:00.000Z',
  shiftOpenedAt: openedAt,
  cashierNik: '1001',
  terminal: 'K2',
  terminalId: 'K2',
  terminalSlot: 'K2',
  synced: true,
}
/**
 * A klerkId of null means that no closing has taken the sale in yet, so it counts towards the open
 * shift.
 */
const sale = { ...made, items: [], klerkId: null }
const debt = { ...made, kasbonId: 'KBN-1', klerkId: null }

/**
 * Tier B was chosen by hand, so 2 pieces cost 2 x 4500 = 9000. Falling back to tier A would show
 * as 10,000.
 */
const line = {
  ...{ id: 'PRD-STR-UJI1-1', productId: 'PRD-STR-UJI1-1', name: 'Kopi', qty: 2 },
  ...{ priceA: 5000, priceB: 4500, tier: 'B', manualTier: true, autoSwitchTier: true },
}

const KEY_VALUES = {
  drovi_pos_installed: 'true',
  drovi_pos_terminal_slot: 'K2',
  drovi_pos_license: { ...store, clientName: 'Toko Uji', activeSlot: 'K2' },
  drovi_pos_settings: { ...settings, savedAt: 1 },
  drovi_pos_active_shift: shift,
  drovi_pos_active_cart: { cart: [line], activeDiscount: { type: 'fixed', value: 300 } },
  drovi_pos_pending_cart: { time: '17.05', timestamp: 1, cart: [line], memberId: 'MBR-1' },
}

/** What the till and the primary have agreed on, and a change of stock whose answer was lost. */
const AGREEMENT = {
  baseline: new Map([['PRD-STR-UJI1-1', 12]]),
  masters: new Map([['PRD-STR-UJI1-1', 'name=1hejfin']]),
  rowIds: new Map([['PRD-STR-UJI1-1', 'PRD-1']]),
  cursor: '2026-07-04T09:30:00.000Z',
  tally: { rowId: 'TALLY-1', count: 7 },
  parcel: { deltas: new Map([['PRD-STR-UJI1-1', -1]]), isOpen: true, mark: 4711 },
  overtaken: [{ deltas: new Map([['PRD-STR-UJI1-1', -2]]), isOpen: false, mark: -815 }],
}

const STORES = [
  ...['products', 'transactions', 'members', 'employees', 'returns', 'klerk', 'mutations', 'attendance', 'settings'],
  ...['hold_carts', 'lpb_records', 'waste_records', 'supplier_returns', 'repack_logs', 'cashdrops', 'expenses'],
  ...['kasbon_records', 'kasbon_payments'],
]

/**
 * Next to records that count stand others that must not: a sale that already belongs to a closing,
 * a void expense, one paid by the owner, a pending supplier return and one settled by credit note.
 * The agreement can lie here with its Maps because the object store keeps Maps, which JSON would
 * turn into empty objects.
 */
const RECORDS: Record<string, object[]> = {
  settings: [
    { key: 'store_config', value: settings, savedAt: 1, isUnsent: false },
    { key: 'open_shift', value: { ...store, shift, laterClosings: [] } },
    { key: `drovi_pos_stock_baseline_v1_${STORE}`, value: AGREEMENT },
  ],
  products: [{ ...store, id: 'PRD-STR-UJI1-1', name: 'Kopi', price: 5000, stock: 9, synced: true }],
  transactions: [
    { ...sale, id: 'TRX-1', grandTotal: 10_000, paymentMethod: 'CASH' },
    { ...sale, id: 'TRX-2', grandTotal: 9000, pointDiscount: 1000, payableAmount: 8000, paymentMethod: 'CASH+POIN' },
    { ...sale, id: 'TRX-3', grandTotal: 7000, paymentMethod: 'QRIS' },
    { ...sale, id: 'TRX-4', grandTotal: 6000, paymentMethod: 'EDC BCA' },
    { ...sale, id: 'TRX-5', grandTotal: 20_000, paymentMethod: 'KASBON', kasbonDp: 5000 },
    { ...sale, id: 'TRX-6', grandTotal: 1_000_000, paymentMethod: 'CASH', klerkId: 'OTHER-TERMINAL', klerked: true },
  ],
  returns: [
    { ...made, id: 'RET-1', totalRefund: 3000, refundMethod: 'TUNAI' },
    { ...made, id: 'RET-2', totalRefund: 4000, refundMethod: 'KASBON_CREDIT', kasbonCreditAmount: 4000 },
    { ...made, id: 'RET-3', totalRefund: 5000, refundMethod: 'TUNAI', cashRefundAmount: 1000 },
  ],
  cashdrops: [{ ...made, id: 'CDP-1', amount: 2000, shiftOpenedAt: 'NONE' }],
  expenses: [
    { ...made, id: 'EXP-1', amount: 1000, source: 'DRAWER', status: 'ACTIVE' },
    { ...made, id: 'EXP-2', amount: 50_000, source: 'OWNER', status: 'ACTIVE' },
    { ...made, id: 'EXP-3', amount: 9000, source: 'DRAWER', status: 'VOID' },
  ],
  kasbon_records: [
    { ...made, id: 'KBN-1', trxId: 'TRX-5', principalAmount: 20_000, dpAmount: 5000, status: 'PARTIAL' },
  ],
  kasbon_payments: [
    { ...debt, id: 'KBP-1', amount: 5000, paymentMethod: 'cash', isDp: true },
    { ...debt, id: 'KBP-2', amount: 2500, paymentMethod: 'cash' },
    { ...debt, id: 'KBP-3', amount: 3000, paymentMethod: 'qris' },
    { ...debt, id: 'KBP-4', amount: 4000, paymentMethod: 'retur_credit' },
  ],
  supplier_returns: [
    { ...made, id: 'SRT-1', totalClaim: 6000, status: 'COMPLETED', compensationType: 'CASH_DRAWER' },
    { ...made, id: 'SRT-2', totalClaim: 70_000, status: 'COMPLETED', compensationType: 'CREDIT_NOTE' },
    { ...made, id: 'SRT-3', totalClaim: 80_000, status: 'PENDING', compensationType: 'CASH_DRAWER' },
  ],
}

// Only Date is faked, to four hours after the opening of the shift. Timers stay real, so that the
// asynchronous work of opening the device can finish.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-07-04T20:00:00+07:00'), toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
})

// The last two columns are the subtotal with the cart discount, and the member of the parked cart.
// These live in the key-value store alone, so without it they are 0, 0 and undefined.
test.each([
  ['a former version has left', KEY_VALUES, [9000, 300], 'MBR-1'],
  ['has lost its key-value store as well', {}, [0, 0], undefined],
])('a till that %s goes on with its drawer, its stock and its debts', async (_, keyValues, cart, parkedFor) => {
  // Plain strings are stored as they are. Passed through JSON.stringify, 'K2' would gain quotation
  // marks and no longer be the stored format.
  await openDevice({
    keyValues: Object.entries(keyValues).map(([key, value]) => [
      key,
      typeof value === 'string' ? value : JSON.stringify(value),
    ]),
    records: Object.entries(RECORDS),
  })
  const { name, objectStoreNames = [] } = pos._getPosDB()?.db ?? {}
  expect([name, ...objectStoreNames]).toEqual(expect.arrayContaining(['DroviPOS_DB', ...STORES]))
  // In the second run no key-value entry names the slot, so K2 has to come from the object store.
  expect(resolveActiveTerminalSlot(pos)).toBe('K2')
  const rules = normalizeDiscountTaxSettings(pos.settings)
  expect([10_000, 4000].map((subtotal) => calculateDiscountAndTax(subtotal, rules).grandTotal)).toEqual([9990, 4440])
  // Points are not counted by full thousands: 9990 / 1000 x 2 is 19.98, rounded down to 19, where
  // nine full thousands would give 18.
  const points = resolvePointsRules(pos.settings)
  expect([calculatePointsEarned(9990, points), points.pointValueRupiah, points.minRedeemPoints]).toEqual([19, 10, 50])
  // Cash sales are 10,000 + 8000 payable after points + 5000 down payment = 23,000. Refunds are
  // 3000 + 1000, as RET-3 gave back only part of its 5000 in cash. The expected cash leaves out
  // the initial 200,000: 23,000 + 2500 + 6000 - 4000 - 2000 - 1000 = 24,500, and taking away the
  // float's -2000 makes 26,500, which cancels the drop that the float already holds.
  expect(klerkRepository.getReconciliationState()).toMatchObject({
    initialCash: 200_000,
    cashSales: 23_000,
    qrisSales: 7000,
    edcSales: 6000,
    kasbonSales: 15_000,
    cashInFloat: -2000,
    kasbonCashIn: 2500,
    kasbonBankIn: 3000,
    supplierReturnCashIn: 6000,
    cashRefunds: 4000,
    cashDropAmount: 2000,
    drawerExpenseAmount: 1000,
    expectedCash: 26_500,
  })
  expect([posStore.getTotals().subtotal, posStore.discountValue]).toEqual(cart)
  expect(posStore.pendingCart?.memberId).toBe(parkedFor)
  // Both are copied into plain Maps, so the comparison rests on their entries and not on the kind
  // of collection that peekAgreement hands out.
  const { baseline, masters, ...others } = await peekAgreement(STORE)
  expect({ ...others, baseline: new Map(baseline), masters: new Map(masters) }).toEqual(AGREEMENT)
  // All four payments lower the debt, the down payment once and the return credit too: 20,000 -
  // 5000 - 2500 - 3000 - 4000 = 5500.
  expect(pos.kasbonRecords.map((account) => calculateKasbonBalance(account, pos.kasbonPayments).remaining)).toEqual([
    5500,
  ])
})
