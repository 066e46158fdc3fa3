/*
 * Checks what a till does when its browser storage is full or partly lost. The `device` fixture
 * opens a till under an artificial quota and hands out `fillUp` and `makeRoom`, so a test can make
 * writes fail and then let them succeed again. After each refusal the tests look at the state in
 * memory, and after a reopening at what was really stored. The last test needs no quota and so
 * uses the plain `journey`: it clears `localStorage` and expects the shift and the unsent sales to
 * survive.
 */
import { expect } from 'vitest'
import { deviceOf } from '../support/device.js'
import { LOST_REQUEST } from './support/backend.js'
import { fillDevice } from './support/browser.js'
import { stopSyncingUnasked } from './support/counter.js'
import { inPage, test as journey, kopi, openTill, sell, storedStock } from './support/fixture.js'

// The till's offline copy alone takes two megabytes of it.
const ROOM = 20_000_000

const test = journey.extend('device', async ({ newDevice, backend, errors }) => {
  errors.allow(/Quota/)
  const till = await newDevice()
  // The quota can't be set from within the page, so it goes through Chromium's DevTools protocol.
  const session = await till.context().newCDPSession(till)
  const setQuota = (quotaSize: number) =>
    session.send('Storage.overrideQuotaForOrigin', { origin: backend.address, quotaSize })
  await setQuota(ROOM)
  await fillDevice(till, await backend.signIn(deviceOf({ products: [kopi] })))
  return {
    till: await openTill(till),
    makeRoom: () => setQuota(ROOM),
    async fillUp() {
      await setQuota(1)
      // The browser remembers how much room there was, until a write asks for more.
      await inPage(
        till,
        ({ posDB }, size) =>
          new Promise((resolve) => {
            // This write of 40 MB is meant to fail. The abort rolls it back, so the ballast is
            // never kept, and the abort is also the only thing that resolves the promise.
            const transaction = posDB.db?.transaction('hold_carts', 'readwrite')
            transaction?.objectStore('hold_carts').put({ id: 'ballast', bytes: new Uint8Array(size) })
            transaction?.addEventListener('abort', () => resolve(null))
          }),
        2 * ROOM,
      )
    },
  }
})

test('a full device says so, and keeps no movement without its stock', async ({ device }) => {
  const { till, fillUp, makeRoom } = device
  await fillUp()

  // The callback runs in the browser and sees none of the test's variables, so the product id is
  // passed in as an argument.
  const answers = await inPage(
    till,
    async ({ pos, applyStockMutations }, productId) => {
      const movement = await applyStockMutations({ type: 'IN_SUPPLIER', productId, qty: 50 }).saved
      for (const product of pos.products) product.minStock = 7
      return [movement, await pos.saveProducts()]
    },
    kopi.id,
  )
  expect(answers).toMatchObject([{ success: false }, { success: false }])
  expect(await sell(till, 'TRX-1', [kopi, 1])).toMatchObject({ success: false })
  // Several writes have been refused by now, but the message may stand there only once.
  expect(await till.getByText('Penyimpanan perangkat penuh.').count()).toBe(1)

  const shown = () => inPage(till, ({ pos }) => [pos.products[0]?.stock, pos.mutations, pos.transactions])
  // The refused movement of 50 and the refused sale must leave no trace in memory either. The same
  // check after the reopening shows that nothing half-written comes back.
  expect(await shown()).toEqual([12, [], []])
  await makeRoom()
  await openTill(till)
  expect(await shown()).toEqual([12, [], []])
  expect(await storedStock(till, kopi)).toBe(12)
})

test('a closing that a full device refuses leaves the shift open, to be closed later', async ({ device }) => {
  const { till, fillUp, makeRoom } = device
  await sell(till, 'TRX-1', [kopi, 2])
  await fillUp()
  // The same closing is tried twice. The single entry in the history at the end shows that the
  // refused attempt left none behind.
  const close = () =>
    inPage(till, async ({ pos, klerkRepository }) => {
      const { success } = await klerkRepository.submitClosingKlerk(110_000).saved
      return { success, shift: pos.activeShift?.status, closed: pos.klerkHistory.map(({ cashSales }) => cashSales) }
    })

  expect(await close()).toEqual({ success: false, shift: 'OPEN', closed: [] })
  await makeRoom()
  await openTill(till)
  expect(await close()).toEqual({ success: true, shift: undefined, closed: [10_000] })
})

journey(
  'a device that has lost its key-value store alone goes on, and sends what was unsent',
  async ({ openShop, backend, errors }) => {
    errors.allow(LOST_REQUEST)
    const till = await openShop({ products: [kopi] })
    await stopSyncingUnasked(till)
    await inPage(till, ({ authStore }) => authStore.openShift({ initialCash: 75_000 }))
    await backend.loseAllRequests()
    for (const id of ['TRX-1', 'TRX-2']) await sell(till, id, [kopi, 1])
    // This page has the same origin, and so the same `localStorage`, but the till isn't running on
    // it and can't write its values back after the clearing.
    await till.goto('/privacy.html')
    await till.evaluate(() => localStorage.clear())
    await Promise.all([backend.primary.recover(), backend.mirror.recover()])
    // Nothing had arrived before the reopening, so the two sales found later can only come from
    // what the device still held.
    expect(await backend.primary.rows('transactions')).toEqual([])

    await openTill(till)
    await expect.poll(() => backend.primary.rows('transactions')).toHaveLength(2)
    expect(await storedStock(till, kopi)).toBe(10)
    expect(await inPage(till, ({ pos }) => pos.activeShift?.initialCash)).toBe(75_000)
  },
)
