/*
 * Tests the cloud restore through the real dialog, against a primary backend and a mirror that the
 * test support provides. Each test sets up a synced shop, changes the device or the backend behind
 * the other's back, restores, and then looks at the toast, the lists in pos and what the backend
 * holds. Two of them restore from a file instead and check what the next sync does with it. The
 * helper below returns the toast's text, so the wording of the messages is part of what is tested.
 */
import { expect, test } from 'vitest'
import { click, isVisible, mountPage, toastText } from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import {
  cashier,
  gula,
  kopi,
  member,
  mie,
  owner,
  reloadShop,
  STORE_ID,
  stored,
  testShop,
} from '../../../test/support/shop.js'
import { DELTAS, holdAnswer, listedProduct, sellPastScreens, syncedShop, syncNow } from '../../../test/support/sync.js'
import { formatLocalIsoDate } from '../../domain/index.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { pos } from '../../store/state/pos.js'
import { hasPendingSyncChanges } from '../../sync/pending/pending_changes.js'
import { executeRestoreFromCloud, openRestoreCloudModal } from './cloud_dialog.js'
import { applySmartRestore } from './file_restore.js'

/**
 * Carries fields that the restore has to leave as the device has them, next to a stock that it has
 * to take from the backend.
 */
const ownKopi = { ...kopi, image: 'data:own', promoDiscountValue: 10, dusQty: 24 }
/**
 * Far outside any range of days and marked as synced, so it neither comes back with the rows nor
 * counts as unsent.
 */
const longAgo = { date: '2020-01-01', createdAt: '2020-01-01T05:00:00.000Z', klerkId: 'KLR-1', synced: true }

/**
 * The range is clicked after the opening, because opening the dialog sets it back to 30.
 */
async function restore(range = '30'): Promise<string> {
  mountPage()
  openRestoreCloudModal()
  click(`restore-opt-label-${range}`)
  await executeRestoreFromCloud()
  return toastText()
}

test('the rows are laid over what only the device knows, and nothing is sent back', async () => {
  const members = [member, { ...member, id: 'MBR-GONE', phone: '0811' }]
  const shop = await syncedShop({
    user: owner,
    products: [ownKopi, mie],
    members,
    transactions: [{ id: 'TRX-OLD', ...longAgo }],
  })
  const saleId = await sellPastScreens(kopi, 2)
  await syncNow()
  const { klerkId } = pos.transactions[0] ?? {}
  // Only the backend knows of these 3. With the 2 sold here, the stock of 12 has to come out as 7.
  await shop.moveElsewhere(kopi, -3)
  // Makes MBR-GONE inactive, so the toast counts 1 member and the list below keeps 1 of the 2.
  await shop.primary.sql(`update members set points = 70, total_spend = 600000, is_active = id <> 'MBR-GONE'`)
  // One PIN is emptied and the others are changed. The device's own PINs are expected to outlast
  // both.
  await shop.primary.sql(`update employees set pin = case nik when '1001' then null else '9999' end`)
  await shop.primary.insert('transactions', [
    { id: 'TRX-K2', store_id: STORE_ID, date: formatLocalIsoDate(), items: '[{"name":"Teh","price":3000}]' },
  ])
  await shop.primary.insert('returns', [
    { id: 'RET-K2', store_id: STORE_ID, date: formatLocalIsoDate(), original_trx_id: 'TRX-K2', total_refund: 3000 },
  ])

  expect(await restore()).toBe('✅ Berhasil memulihkan 2 produk, 3 karyawan, 1 member, 2 transaksi dari cloud!')
  expect(isVisible('modal-restore-cloud')).toBe(false)
  await reloadShop()
  expect(listedProduct(kopi)).toMatchObject({ stock: 7, image: 'data:own', promoDiscountValue: 10, dusQty: 24 })
  expect(listedProduct(mie)).toMatchObject({ priceB: 3200, minQtyC: 40 })
  expect(pos.members).toMatchObject([{ points: 70, totalSpend: 600_000 }])
  expect(pos.employees).toMatchObject([
    { pin: storedPin(owner.pin) },
    { pin: storedPin(cashier.pin) },
    { pin: storedPin('2222'), canStockOpname: true },
  ])
  // TRX-K2 is new to the device and is marked as closed elsewhere. The device's own sale keeps its
  // klerkId, and TRX-OLD stays although the backend sent no such row.
  expect(pos.transactions).toMatchObject([
    { id: 'TRX-K2', klerkId: 'CLOUD-SYNCED', items: [{ name: 'Teh' }] },
    { id: saleId, klerkId },
    { id: 'TRX-OLD' },
  ])
  expect(pos.returns).toMatchObject([{ originalTrxId: 'TRX-K2', totalRefund: 3000, klerkId: 'CLOUD-SYNCED' }])
  expect(hasPendingSyncChanges()).toBe(false)
  // Another sync must leave the stock at 7: a restore taken for a local change would move it
  // again.
  await syncNow()
  expect(await shop.stocksOf(kopi)).toEqual([7, 7])
})

test('a refund of the open shift is still counted by its closing', async () => {
  const refund = { id: `RET-${STORE_ID}-K1-1`, date: formatLocalIsoDate(), totalRefund: 5000, cashierNik: owner.nik }
  const { primary } = await syncedShop({ user: owner, returns: [refund] })
  expect(await primary.rows('returns')).toHaveLength(1)
  // A copy, so that nothing the restore does to the list can change what it is compared with.
  const known = structuredClone(pos.returns)
  await restore()
  // The refund must come back just as it was. With the 'CLOUD-SYNCED' mark that RET-K2 gets above,
  // the open shift's closing would pass it over.
  expect(pos.returns).toEqual(known)
})

test("a new tablet has the till's open claims, its losses and its expenses, and no closing counts them again", async () => {
  const today = { date: formatLocalIsoDate(), createdAt: new Date().toISOString() }
  await syncedShop({
    user: owner,
    supplierReturns: [{ id: 'SRT-1', totalClaim: 246_000, createdAt: longAgo.createdAt }],
    expenses: [{ ...today, id: `EXP-${STORE_ID}-K1-1`, amount: 5000, source: 'DRAWER' }],
    cashDrops: [{ ...today, id: `CDR-${STORE_ID}-K1-1`, amount: 20_000 }],
    wasteRecords: [{ ...today, id: 'WST-1', productId: kopi.id, totalLoss: 3000 }],
    mutations: [{ ...today, id: 'MUT-1', productId: kopi.id, qty: -1, type: 'OUT_DAMAGE' }],
    repackLogs: [{ ...today, id: `RPK-${STORE_ID}-K1-1`, sourceProductId: kopi.id }],
    klerkHistory: [{ ...today, id: `KLR-${STORE_ID}-K1-1`, terminalSlot: 'K1' }],
  })
  const fields = ['supplierReturns', 'expenses', 'cashDrops', 'wasteRecords', 'repackLogs', 'klerkHistory'] as const
  const idsOf = () => [...fields, 'mutations' as const].map((field) => pos[field].map(({ id }) => id))
  const before = idsOf()
  // Stands for the new tablet: a fresh shop that has none of the documents set up above.
  await testShop({ user: owner })
  // The claim of 2020 has to come back even with 7 days, since the range limits only sales and
  // refunds.
  await restore('7')
  expect(idsOf()).toEqual(before)
  expect(klerkRepository.hasAnythingToClose()).toBe(false)
})

test('an empty device gets more than a page of products, and a failed page costs it none', async () => {
  const { primary } = await syncedShop({ user: owner })
  await primary.sql(
    `insert into products(id, store_id, name, stock) select 'PRD-' || $1 || '-Z' || n, $1, 'Barang', 4 from generate_series(1, 1200) n`,
    [STORE_ID],
  )
  await testShop({ user: owner, products: [] })
  // The 1200 inserted rows and the shop's own 3 make 1203, which takes a second page.
  expect(await restore('none')).toContain('1203 produk')

  // Fails only the second page of products, so the answer is an incomplete list and not an empty
  // one.
  await primary.refuse({ path: '/rest/v1/products', query: 'offset=1000' }, 400)
  await primary.refuse({ path: '/rest/v1/members' }, 400)
  expect(await restore('none')).toMatch(/^Gagal memulihkan produk, member dari cloud/)
  // Products that are missing from a broken answer must not be taken for deleted ones.
  expect(await stored('products')).toHaveLength(1203)
})

test('a sale that is unsent, or made while the rows are on their way, stops the restore', async () => {
  const shop = await syncedShop({ user: owner })
  await shop.moveElsewhere(kopi, 50)
  // The employees are read after the products, so the rows with the 50 extra pieces are already
  // here when the sale is made.
  const { held, release } = holdAnswer('GET', 'employees')
  const running = restore()
  await held
  expect(isVisible('restore-cloud-progress-box')).toBe(true)
  await sellPastScreens(kopi, 2)
  release()
  // The refusal comes from within the restore this time and so carries the prefix of the dialog's
  // catch. The second run is stopped by the check before the download and has none.
  expect(await running).toMatch(/^Terjadi kendala saat memulihkan data: ⚠️ Masih ada/)
  expect(await restore()).toMatch(/^⚠️ Masih ada/)
  // 12 less the 2 sold. Had the rows been written, the 50 from elsewhere would show.
  expect(listedProduct(kopi)?.stock).toBe(10)
})

test('the counts of a full restore from a file reach the backend as no movement, nor its prices as edits', async () => {
  const shop = await syncedShop({ user: owner })
  mountPage()
  const restored = { ...kopi, stock: 500, price: 100, priceA: 100, synced: true }
  await applySmartRestore({ settings: { storeId: STORE_ID }, products: [restored] }, 'full')
  await reloadShop()
  await syncNow()
  // The file's 500 must not reach the backend as a gain of 488 pieces, nor its price of 100 as a
  // new price.
  expect(await shop.stocksOf(kopi)).toEqual([12, 12])
  expect(listedProduct(kopi)?.price).toBe(kopi.price)
  expect((await shop.primary.requests()).filter(({ path }) => path === DELTAS.path)).toEqual([])
})

test.each([
  ['full', 'only some', [kopi]],
  ['full', 'none', []],
  ['smart', 'only some', [kopi]],
  ['smart', 'none', []],
])('after a %s restore, a backend that has %s of the products gets the others', async (mode, _, products) => {
  const shop = await syncedShop({ user: owner, products })
  mountPage()
  // The file calls all three synced, although the backend may have only one of them or none. The
  // sync has to find that out by itself.
  const sent = [kopi, { ...mie, stock: 30 }, { ...gula, stock: 40 }].map((product) => ({ ...product, synced: true }))
  await applySmartRestore({ settings: { storeId: STORE_ID }, products: sent }, mode)
  await reloadShop()
  // Sold before the first sync, while the backend may still lack the product: 30 less 2 must
  // arrive as 28, with the sale counted once.
  await sellPastScreens(mie, 2)
  await syncNow()
  await syncNow()
  expect(await Promise.all(sent.map(shop.stocksOf))).toEqual([
    [12, 12],
    [28, 28],
    [40, 40],
  ])
  expect(hasPendingSyncChanges()).toBe(false)
})

test('the mirror adds what the device lacks, undoes nothing, and the primary hears of it', async () => {
  // Later than the mirror's rows of 2020, so the device's price and points have to win over the
  // mirror's 1.
  const updatedAt = '2026-03-01T00:00:00.000Z'
  const shop = await syncedShop({
    user: owner,
    products: [{ ...kopi, updatedAt }],
    members: [{ ...member, updatedAt }],
  })
  const old = { store_id: STORE_ID, updated_at: '2020-01-01T00:00:00Z' }
  await shop.mirror.insert('products', [
    { ...old, id: kopi.id, name: kopi.name, price: 1 },
    { ...old, id: gula.id, name: gula.name, price: 15_000 },
  ])
  await shop.mirror.insert('members', [{ ...old, id: member.id, name: member.name, phone: member.phone, points: 1 }])
  // With the primary out of reach, the restore has to read from the mirror.
  await shop.primary.loseRequests({ path: '/rest/' })
  expect(await restore('none')).toContain('Berhasil memulihkan 2 produk')
  expect([kopi, gula].map(listedProduct)).toMatchObject([{ price: 5000, stock: 12 }, { price: 15_000 }])
  expect(pos.members).toMatchObject([{ points: member.points }])
  expect(pos.employees).toHaveLength(3)

  await shop.primary.recover()
  await syncNow()
  // Gula was known to the mirror alone, so its row on the primary shows that the sync passed it
  // on. No stock was given for it, hence 0.
  expect([await shop.stocksOf(kopi), await shop.stocksOf(gula)]).toEqual([
    [12, 12],
    [0, 0],
  ])
})
