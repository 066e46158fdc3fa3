/*
 * These tests look at the page while it is still loading, stage by stage, and at what survives
 * when localStorage and the object store have drifted apart. `startAgain` returns at once, so a
 * test can act between the synchronous start from the mirrors and the merge that follows;
 * `reloadShop` is for tests that need only the result. Where a start is not awaited, the test
 * awaits `pos.loaded` itself.
 */
import { afterEach, expect, it, vi } from 'vitest'
import {
  cashier,
  gula,
  kopi,
  reloadShop,
  STORE_ID,
  stored,
  testShop,
  withPowerCut,
} from '../../../../test/support/shop.js'
import { normalizeKasbonRecord, STORAGE_KEYS } from '../../../domain/index.js'
import { klerkRepository } from '../../closing/klerk_repository.js'
import { indexedDbHelper } from '../../disk/object_store.js'
import { forgetStore } from '../forget_store.js'
import { pos } from '../pos.js'

const anHourAgo = () => new Date(Date.now() - 3_600_000).toISOString()

/** Starts the page again without waiting for it. */
function startAgain(): void {
  // With the connection closed, the start has to open the object store anew, as a fresh page
  // would.
  indexedDbHelper.close()
  pos.start()
}

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('brings the products first, then the documents, the sales and the movements', async () => {
  await testShop({ klerkHistory: [{ id: 'KLR-1' }], transactions: [{ id: 'TRX-1' }], mutations: [{ id: 'MUT-1' }] })
  const { PRODUCTS, KLERK_HISTORY, TRANSACTIONS, MUTATIONS } = STORAGE_KEYS
  // Without their mirrors these lists begin empty, so each count below shows when the object
  // store's records arrive.
  for (const key of [PRODUCTS, KLERK_HISTORY, TRANSACTIONS, MUTATIONS]) localStorage.removeItem(key)
  startAgain()
  const seen = []
  for (const stage of ['products', 'documents', 'sales', 'all'] as const) {
    await pos.loaded[stage]
    const lists = [pos.products, pos.klerkHistory, pos.transactions, pos.mutations]
    seen.push([...lists.map(({ length }) => length), pos.loaded.isComplete])
  }
  // A row has the lengths of products, closings, sales and movements, then `isComplete`. That
  // turns true only with the last stage, since it is set before `all` ends.
  expect(seen).toEqual([
    [3, 0, 0, 0, false],
    [3, 1, 0, 0, false],
    [3, 1, 1, 0, false],
    [3, 1, 1, 1, true],
  ])
})

it('ends every stage without an object store, and says that the history is incomplete', async () => {
  await testShop()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new Error('diblokir')
  })
  startAgain()
  await pos.loaded.all
  expect([pos.products.length, pos.loaded.isComplete]).toEqual([3, false])
})

it('ends a shift that was closed just before a power cut as soon as the closings are read', async () => {
  await testShop({ shift: { openedAt: anHourAgo() } })
  // A copy of the texts from before the closing. Putting it back leaves localStorage with the open
  // shift while the object store already has the closing.
  const onDisk = Object.entries<string>(localStorage)
  await klerkRepository.saveClosing(0)
  localStorage.clear()
  for (const [key, text] of onDisk) localStorage.setItem(key, text)
  startAgain()
  // The mirror alone decides until the closings are read, so the shift still looks open here.
  expect(pos.activeShift?.status).toBe('OPEN')
  await pos.loaded.documents
  expect([pos.activeShift, localStorage.getItem(STORAGE_KEYS.ACTIVE_SHIFT)]).toEqual([null, null])
  // Otherwise the remaining stages would run on into the next test.
  await pos.loaded.all
})

it.each([null, 'PAST-ARCHIVE'])("keeps a sale's closing when an old mirror says %s", async (klerkId) => {
  const sale = { id: 'TRX-1', storeId: STORE_ID, date: '2025-01-02', cashierNik: cashier.nik }
  await testShop({
    transactions: [{ ...sale, klerkId: 'KLR-1' }],
    storage: { [STORAGE_KEYS.TRANSACTIONS]: [{ ...sale, klerkId }] },
  })
  // A save after the merge must not carry the mirror's older `klerkId` back into the object store.
  await pos.saveTransactions()
  expect([pos.transactions, await stored('transactions')]).toMatchObject([
    [{ klerkId: 'KLR-1' }],
    [{ klerkId: 'KLR-1' }],
  ])
})

it('does not bring back what was removed while it was loading', async () => {
  await testShop()
  startAgain()
  // The merge has not run yet, so it meets records in the object store that the page has just
  // dropped, and must not take them for missing ones.
  pos.products = pos.products.filter(({ id }) => id !== gula.id)
  pos.employees = pos.employees.filter(({ nik }) => nik !== '1002')
  await Promise.all([pos.saveProducts(), pos.saveEmployees(), pos.loaded.all])
  expect([pos.products.length, pos.employees.length]).toEqual([2, 2])
  // The second start shows that the removals have reached the object store too, not just the page.
  await reloadShop()
  expect([pos.products.length, pos.employees.length]).toEqual([2, 2])
})

it('writes back a product whose stock is stored as text', async () => {
  await testShop({ products: [kopi] })
  // Written past `pos`, so no save can turn the text into a number beforehand. The repair is
  // stored, but is not an edit to send.
  await indexedDbHelper.write(['products'], (transaction) => {
    transaction.objectStore('products').put({ ...kopi, stock: '7' })
  })
  await reloadShop()
  expect([await stored('products'), pos._productsDirty]).toEqual([[{ ...kopi, stock: 7 }], false])
})

it('takes the settings from the object store when the key-value store has missed their save', async () => {
  await testShop()
  await withPowerCut(() => {
    // The save is made by a clock far behind the one `testShop` used, and must still count as the
    // newer. Only `Date` is faked, so timers go on working.
    vi.useFakeTimers({ now: new Date('2020-01-01'), toFake: ['Date'] })
    pos.settings.receiptFooter = 'Terima kasih, Bu'
    return pos.saveSettings()
  })
  expect([pos.settings.receiptFooter, pos._settingsDirty]).toEqual(['Terima kasih, Bu', true])
})

// The first entry belongs to this store but has the lowest time; the second would win by its time,
// so only its owner can rule it out.
it.each([
  ['an older save', { storeId: STORE_ID }, 1],
  ['another store', { storeId: 'STR-LAIN' }, Number.MAX_SAFE_INTEGER / 2],
])('leaves the stored settings of %s aside', async (_, owner, savedAt) => {
  await testShop({ settings: { receiptFooter: 'Baru' } })
  const entry = { key: 'store_config', value: { ...owner, receiptFooter: 'Lama' }, savedAt }
  await indexedDbHelper.put('settings', entry)
  await reloadShop()
  expect(pos.settings.receiptFooter).toBe('Baru')
  // The rejected entry doesn't stay either: the page's settings take its place.
  expect((await indexedDbHelper.get('settings', entry.key))?.value).toEqual(pos.settings)
})

it("keeps the former store's debts when a kasbon is saved during a change of store", async () => {
  await testShop({ kasbonRecords: [{ id: 'KBN-1' }] })
  // Not awaited, so the new debt is added and saved while the store is being forgotten. That save
  // must not take KBN-1 for removed.
  const forgetting = forgetStore()
  pos.kasbonRecords.push(normalizeKasbonRecord({ id: 'KBN-2' }, 'STR-LAIN'))
  await Promise.all([pos.saveKasbonRecords(), forgetting])
  expect(await stored('kasbonRecords')).toMatchObject([{ id: 'KBN-1' }, { id: 'KBN-2' }])
  expect(await stored('products')).toEqual([])
})
