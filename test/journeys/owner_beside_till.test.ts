/*
 * Puts the owner page beside a till, mostly as two tabs of one browser context that share their
 * storage, and checks what each learns from the other. To prove where a figure comes from, the
 * tests silence the till's sync or make the backend refuse, hang or answer late, so that a sale
 * can reach the owner page only through the device. The last test opens the dashboard in the
 * till's own tab instead.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { normalizeExpenseRecord } from '../../src/domain/index.js'
import { gula, inPage, kopi, openTill, owner, sell, storedStock, test } from './support/fixture.js'
import { API, LINK, lock, openOwnerPage, send, signInAsOwner, turnover, untilSynced } from './support/owner.js'

/** The owner page of the shop's own device, in a second tab. */
async function ownerNextTo(till: Page): Promise<Page> {
  const page = await till.context().newPage()
  // Not on the owner page: it notes anew how it was reached whenever another tab writes, as the till does every moment.
  await page.goto('/privacy.html')
  // Session storage belongs to one tab, so the mark has to be set in this one. It lasts through
  // the move to the owner page, which has the same origin.
  await page.evaluate(() => sessionStorage.setItem('drovi_pos_access_source', 'vel'))
  return signInAsOwner(await openOwnerPage(page, `${LINK}&from=vel`))
}

/** Lets the till send all that it has, and from then on nothing until it is reloaded. */
async function silenceSync(till: Page): Promise<void> {
  const stopWhenIdle = () =>
    inPage(till, async ({ pos, syncToSupabase, sessionGuard }) => {
      await pos.pinSealer?.seal()
      // Only the primary tab is asked to sync, and only a sync that found nothing to do counts as
      // idle. The flags change right after that answer, with no wait in between, so no further
      // cycle of this tab can slip in.
      const isIdle = sessionGuard.isPrimaryInstance && (await syncToSupabase()).mode === 'IDLE_ZERO_QUERY'
      if (isIdle) Object.assign(sessionGuard, { isSteppedDown: true, isPrimaryInstance: false })
      return isIdle
    })
  await expect.poll(stopWhenIdle).toBe(true)
}

function storedLists(till: Page) {
  return inPage(till, ({ posDB }) => {
    const stores = ['products', 'transactions', 'mutations', 'repack_logs', 'employees', 'settings'] as const
    // JSON writes a Map as an empty object, which would hide changes in it, so its pairs are
    // written instead. One string for all stores makes two snapshots easy to compare.
    return Promise.all(stores.map((store) => posDB.getAll(store))).then((lists) =>
      JSON.stringify(lists, (_, value) => (value instanceof Map ? [...value] : value)),
    )
  })
}

test('the shop’s own owner follows the till in the next tab, and after the lock the till asks for a PIN', async ({
  openShop,
  backend,
}) => {
  const till = await openShop({ user: null })
  const page = await ownerNextTo(till)
  await page.reload()
  await page.locator('[data-figures="known"]').waitFor()
  // With both servers refusing, the turnover below can only have come from the till's tab.
  await Promise.all([backend.primary.refuse(API, 200), backend.mirror.refuse(API, 200)])
  expect(await sell(till, 'TRX-1', [kopi, 1])).toMatchObject({ success: true })
  await turnover(page).toBe('Rp 5.000')
  // The engine of this page has not read the history a second time.
  expect(await inPage(page, ({ pos }) => pos.loaded.all.then(() => pos.loaded.isComplete))).toBe(false)

  await lock(page)
  expect(await inPage(await openTill(till), ({ pos }) => pos.currentUser)).toBeNull()
})

test('an embedder on the owner page can ask the backend and set the store’s PIN, but starts no sync', async ({
  openShop,
  newDevice,
}) => {
  const page = await ownerNextTo(await openShop({ user: owner }))
  const report = await inPage(page, ({ offlineSyncEngine }) => offlineSyncEngine.triggerManualSync())
  expect(report).toMatchObject({ success: false, errorMessage: 'ALREADY_SYNCING' })

  await inPage(page, (app) => app.testSupabaseConnection())
  await page.getByText('Koneksi Cloud Supabase aktif').waitFor()
  const longPin = '97531086'
  expect(await inPage(page, (app, pin) => app.syncStorePinToCloud(null, null, pin), longPin)).toBe(true)
  // A new device shares no storage with the first, so it can know the PIN only through the
  // backend.
  await signInAsOwner(await openOwnerPage(await newDevice(), LINK), longPin)
})

test('the engine’s names on the owner page tell what the till has not sent, and change none of its records', async ({
  openShop,
  backend,
}) => {
  const till = await openShop({ user: owner, products: [kopi, gula], repackLogs: [{ id: 'RPK-1', synced: true }] })
  const page = await ownerNextTo(till)
  // The sync is silenced before the sale, so that exactly one transaction stays unsent while the
  // page is questioned. The repack log is marked as synced and does not count.
  await silenceSync(till)
  await sell(till, 'TRX-1', [kopi, 1])
  const pending = () =>
    inPage(page, (app) => [app.hasPendingSyncChanges(), app.getPendingSyncDetails().transactionsCount])
  await expect.poll(pending).toEqual([true, 1])
  const records = async () => [await storedLists(till), await backend.primary.rows('products')]
  const before = await records()

  const answers = await inPage(
    page,
    async (app, [source, target]) => {
      const [product, sale, repack] = [app.pos.products[0], app.pos.transactions[0], app.pos.repackLogs[0]]
      // With missing records the calls below would prove nothing, as they would have nothing to
      // change.
      if (!source || !target || !product || !sale || !repack) throw new Error('The page lacks the till’s records.')
      const storeId = app.getEffectiveStoreId()
      // The calls start together, and one that throws or rejects fails the test. Several would
      // leave traces if they worked, such as a second sale in the queue or a stock of 999, which
      // the comparison of the records would show.
      await Promise.all([
        app.openRepackModal(source),
        app.executeOpenRepackModal(source),
        app.switchRepackTab('history'),
        app.populateRepackDropdowns(source, target),
        app.filterRepackProducts('source', 'kopi'),
        app.onRepackSourceChange(),
        app.onRepackTargetChange(),
        app.calculateRepackPreview(),
        app.executeRepacking(),
        app.executeFinalRepacking(),
        app.showRepackSuccessModal(repack),
        app.resetRepackForm(),
        app.printRepackTargetStickers(target, 2),
        app.renderRepackHistoryTable(),
        app.closeRepackModal(),
        app.openStockOpnameModal(),
        app.executeOpenStockOpnameModal(),
        app.debounceStockOpnameSearch(),
        app.loadMoreStockOpname(),
        app.onSoCountChange(source, 1),
        app.executeStockAdjustment(),
        app.executeSaveStockAdjustment(),
        app.closeStockOpnameModal(),
        app.openStoreLoginModal(),
        app.closeStoreLoginModal(),
        app.openStoreLoginOrAccountModal(),
        app.closeStoreAccountModal(),
        app.autoProvisionCosEmployee('Toko Lain', '999999', '0811111111'),
        app.startAutoSyncTimer(),
        app.triggerBackgroundSync(0),
        app.updateCloudStatus('syncing'),
        app.syncRepository.enqueue('transaction', { ...sale, id: 'TRX-2' }),
        app.setStockBaselineAfterRestore(storeId, [{ id: source, stock: 999 }]),
        app.syncProductsStockToCloud(app.pos.products),
        app.syncSingleLpbToCloud(app.pos.lpbRecords[0], [product]),
        app.syncStockMutationToCloud(app.pos.mutations[0], product),
        app.syncRepackLogToCloud(repack, ...app.pos.products),
      ])
      // One source piece at a ratio of 4 gives 4 target pieces. The preview still calculates that,
      // while carrying out the same repacking is refused.
      const repacking = { sourceProductId: source, targetProductId: target, sourceQty: 1, conversionRatio: 4 }
      return {
        packs: app.repackService.calculatePreview({ ...repacking, sourceStock: 2, sourceCost: 8000 }).targetProducedQty,
        counts: app.soPhysicalCounts,
        results: [
          app.repackService.executeRepacking(repacking),
          app.stockOpnameService.executeSingleAdjustment({ productId: source, physicalStock: 1 }),
          await app.syncToSupabase(false, true),
          await app.triggerManualSync(),
          await app.triggerMockupManualSync(),
          await app.triggerSmartMorningSync(),
          await app.triggerKlerkEodSync(),
        ],
        pulls: [
          await app.reconcileStockWithCloud(),
          await app.pullStoreCatalogAndLpbFromCloud(),
          await app.pullOtherTerminalTransactions(),
        ],
      }
    },
    [kopi.id, gula.id],
  )
  // One refusal for each of the seven calls in the results; the pulls answer false, false and 0.
  const results = Array(7).fill({ success: false })
  expect(answers).toMatchObject({ packs: 4, results, pulls: [false, false, 0] })
  expect(answers.counts).toEqual({})
  // The call is not awaited, because the next step needs its dialog still open.
  await inPage(page, (app) => void app.printRepackReceiptUniversal({ id: 'RPK-1' }))
  await page.locator('#velmoran-printer-connect-confirm').waitFor()
  expect(await records()).toEqual(before)

  // Opening the till again undoes the silence, so the sale can now be sent and the pending count
  // falls from 1 to 0.
  await openTill(till)
  await send(till, backend, 1)
  await expect.poll(pending).toEqual([false, 0])
  expect(await storedStock(till, kopi)).toBe(kopi.stock - 1)
})

test('a logout on the owner page is refused for a record that only the object store has', async ({ openShop }) => {
  const till = await openShop()
  const page = await ownerNextTo(till)
  await silenceSync(till)
  // Nothing may be pending before the expense is written, else the refusal could have another
  // cause.
  await expect.poll(() => inPage(page, (app) => app.hasPendingSyncChanges())).toBe(false)
  const expense = normalizeExpenseRecord({ id: 'EXP-1', amount: 5000, synced: false })
  // Written straight into the object store, the expense is in none of the lists that the pages
  // hold in memory.
  await inPage(till, ({ posDB }, expense) => posDB.put('expenses', expense), expense)
  expect(await inPage(page, (app) => app.logoutStoreAccount())).toBe(false)
})

test('a sale in the next tab shows while the backend keeps the owner page waiting', async ({ openShop }) => {
  const till = await openShop()
  const page = await ownerNextTo(till)
  // No answer, and no time-out either.
  const waiting = await page.evaluateHandle(() => {
    // The test keeps a handle to this array, so it can see from outside that a request is waiting
    // before it sells.
    const requests: unknown[] = []
    globalThis.fetch = (request) => new Promise(() => requests.push(request))
    AbortController.prototype.abort = () => {}
    return requests
  })
  await page.click('#owner-btn-sync')
  await expect.poll(() => waiting.evaluate(({ length }) => length)).toBeGreaterThan(0)

  await sell(till, 'TRX-1', [kopi, 1])
  await turnover(page).toBe('Rp 5.000')
  // The sync is still under way, so the sale was not shown by its end.
  expect(await page.textContent('#refresh-timer')).toBe('Sync...')
})

test('the owner page says that it is done, though what the till has just sold was read last', async ({ openShop }) => {
  const till = await openShop()
  await silenceSync(till)
  const page = await ownerNextTo(till)
  // The backend answers once the sale is being read, and the sale is read once the backend has answered.
  await inPage(page, ({ posDB }) => {
    const { fetch } = globalThis
    // The original is kept before it is replaced, and bound because it is called without its
    // object.
    const getAll = posDB.getAll.bind(posDB)
    const isWaiting = () => document.getElementById('refresh-timer')?.textContent === 'Sync...'
    let answer = () => {}
    const answered = new Promise<void>((resolve) => {
      answer = resolve
    })
    globalThis.fetch = (...request) => {
      // The replacement is set only when the sync sends a request, so earlier reads pass
      // untouched. From then on a read releases the backend's answer and then holds itself back
      // until the page no longer says that it is syncing. The read thus ends last, and the page
      // must still come to rest.
      posDB.getAll = async (store) => {
        answer()
        while (isWaiting()) await new Promise((resume) => setTimeout(resume, 20))
        return getAll(store)
      }
      return answered.then(() => fetch(...request))
    }
  })
  await page.click('#owner-btn-sync')
  // The method becomes the object's own property only by the replacement above, so this tells that
  // the request is out. A sale made earlier could be read before the trap is set.
  await expect.poll(() => inPage(page, ({ posDB }) => Object.hasOwn(posDB, 'getAll'))).toBe(true)
  await sell(till, 'TRX-1', [kopi, 1])
  await turnover(page).toBe('Rp 5.000')
  await untilSynced(page)
})

test('what a till has not sent counts on its own dashboard, before and after the backend has answered', async ({
  openShop,
  backend: { primary, mirror },
}) => {
  const till = await openShop()
  // From here on the till and the primary agree on the stock.
  await inPage(till, ({ offlineSyncEngine }) => offlineSyncEngine.triggerManualSync())
  await silenceSync(till)
  // The primary refuses only reads, so the dashboard has nothing but the device to go by.
  await Promise.all([primary.refuse({ method: 'GET', ...API }, 200), mirror.refuse(API, 200)])
  await sell(till, 'TRX-1', [kopi, 10])
  await signInAsOwner(await openOwnerPage(till, `${LINK}&from=vel`))
  const figures = () =>
    inPage(till, ({ dashboardData }) => [
      document.getElementById('refresh-timer')?.textContent,
      document.getElementById('kpi-omzet')?.textContent,
      dashboardData.products.find(({ barcode }) => barcode === '899001')?.stock,
    ])
  expect(await figures()).toEqual(['Data Offline (Tersimpan)', 'Rp 50.000', kopi.stock - 10])

  await primary.recover()
  await till.click('#owner-btn-sync')
  // The backend does not know the sale yet, so its stock is 10 too high. The page has to take the
  // unsent sale off again, without losing it or counting it twice, which would show 0 or 100.000.
  await expect.poll(figures).toEqual(['Live', 'Rp 50.000', kopi.stock - 10])
})
