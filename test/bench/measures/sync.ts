/*
 * Times the sync at three moments: a tick with nothing to do, the cycle after a sale, and the
 * first download to a new device. The first two use the bench's till, while the last starts a
 * browser of its own with an empty device, so that nothing stored earlier can help it.
 */
import { contextOptions, fillDevice, launchBrowser } from '../../journeys/support/browser.js'
import { inPage, openTill } from '../../journeys/support/till.js'
import { deviceOf } from '../../support/device.js'
import { measure } from '../measure.js'
import { untilNoCycleRuns } from '../no_cycle.js'

export const idle = measure({ 'an idle sync tick holds the page': { under: 5 } }, async ({ till }) => {
  // A cycle still running would add its own work to a figure that has to stay under 5 ms.
  await untilNoCycleRuns(till)
  // All that the busiest tick does, at a due point. It waits for nothing, so it holds the page as long as it takes.
  const { took } = await inPage(till, ({ hasPendingSyncChanges, updateCloudStatus }) =>
    timeWork(() => hasPendingSyncChanges() || updateCloudStatus('online')),
  )
  return { 'an idle sync tick holds the page': took }
})

export const afterSale = measure({ 'the cycle after a sale holds the page': { under: 30 } }, ({ till }) =>
  inPage(till, async ({ pos, transactionRepository, syncToSupabase, syncStore }) => {
    const items = pos.products
      .slice(0, 3)
      .map(({ id, name, priceA }) => ({ productId: id, name, price: priceA, qty: 1 }))
    const sellAndSync = async () => {
      // Without this wait, an earlier cycle could still be running when the sale is made, and its
      // work would fall into the timing.
      while (syncStore.status === 'syncing') await new Promise((resolve) => setTimeout(resolve, 100))
      await transactionRepository.processTransaction({ items })
      return timeWork(() => syncToSupabase().then(() => undefined))
    }
    // The bench's goods all have one time, so until the first of them moves, every pull brings them all.
    await sellAndSync()
    // Only the second round counts; the first one's figures are dropped.
    return { 'the cycle after a sale holds the page': (await sellAndSync()).held }
  }),
)

export const firstSignIn = measure({ 'a new device has all products': { under: 3_000 } }, async ({ backend, shop }) => {
  if (!shop.isOnline) return { 'a new device has all products': Number.NaN }
  const browser = await launchBrowser()
  try {
    const page = await (await browser.newContext(contextOptions(backend.address))).newPage()
    // Starts without products, so the count below can only be reached by what the sync brings.
    await fillDevice(page, await backend.signIn(deviceOf({ products: [] })))
    await openTill(page)
    const took = await inPage(
      page,
      async ({ pos, syncToSupabase }, count) => {
        const start = performance.now()
        // Not awaited, because the clock stops once the products are there, whatever the cycle
        // still has to do. The count is looked at about every 10 ms, so the figure can be late by
        // that much.
        void syncToSupabase(false)
        while (pos.products.length < count) await new Promise((resolve) => setTimeout(resolve, 10))
        return performance.now() - start
      },
      shop.products,
    )
    return { 'a new device has all products': took }
  } finally {
    // Each run has its own browser, which is closed even when a step fails.
    await browser.close()
  }
})
