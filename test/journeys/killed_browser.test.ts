/*
 * Kills browsers that keep their records in a profile on disk, starts them again on that profile
 * and checks what came back. The first test runs a script in the page that logs an id for what it
 * has saved, and holds the page's lists and object stores against those ids. The second kills at
 * the receipt of one sale and follows its parts to the backend. Both get the function that starts
 * the browser from deviceOnDisk.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright-core'
import { expect, inject, onTestFinished, test } from 'vitest'
import { deviceOf, type ShopOptions } from '../support/device.js'
import { kopi, member, mie, storeHead } from '../support/samples.js'
import { JourneyBackend } from './support/backend.js'
import { fillDevice, killSwitchOf, launchOnDisk } from './support/browser.js'
import { buildPages } from './support/build_pages.js'
import { inPage, openTab, storedStock } from './support/till.js'

const STOCK = 100_000
const GOODS = [kopi, mie].map((product) => ({ ...product, stock: STOCK }))

/** After how many acknowledgements each kill falls. A round has three steps, so each kind of step is hit. */
const KILLS = [9, 10, 11, 5, 3]

test('a browser that is killed at work loses nothing it acknowledged, and keeps nothing by halves', async () => {
  const pages = await buildPages({ busy_day: 'test/journeys/support/busy_day.ts' })
  onTestFinished(pages.remove)
  const busyDay = (await readdir(join(pages.folder, 'assets'))).find((file) => file.startsWith('busy_day'))
  const backend = await JourneyBackend.start(pages.folder)
  onTestFinished(() => backend.close())
  const switchOn = await deviceOnDisk(backend, { products: GOODS })

  const acknowledged: string[] = []
  for (const count of KILLS) {
    const till = await openTab(await switchOn())
    await expectWhole(till, acknowledged)
    const kill = await killSwitchOf(till.context())
    // The list runs on through the rounds: if it holds 9 ids after the first, the second kill
    // falls at 19.
    const enough = acknowledged.length + count
    await new Promise((resolve, reject) => {
      till.on('pageerror', reject)
      till.on('console', (message) => {
        const [word, id = ''] = message.text().split(' ')
        // The push answers the new length, which equals the target only once. An id that is
        // delivered after the kill still joins the list and must be found as well. Resolving with
        // the kill makes the round wait for it, and a late rejection of the script tag then
        // changes nothing.
        if (word === 'saved' && acknowledged.push(id) === enough) resolve(kill())
      })
      till.addScriptTag({ url: `/assets/${busyDay}`, type: 'module' }).catch(reject)
    })
  }
  await expectWhole(await openTab(await switchOn()), acknowledged)
}, 300_000)

async function expectWhole(till: Page, acknowledged: readonly string[]): Promise<void> {
  const copies = await inPage(till, async ({ pos, posDB }) => ({
    shown: [pos.products, pos.mutations, pos.transactions, pos.wasteRecords, pos.klerkHistory] as const,
    stored: await Promise.all([
      posDB.getAll('products'),
      posDB.getAll('mutations'),
      posDB.getAll('transactions'),
      posDB.getAll('waste_records'),
      posDB.getAll('klerk'),
    ]),
  }))
  for (const [products, movements, sales, writeOffs, closings] of Object.values(copies)) {
    const ids = [...sales, ...writeOffs, ...closings].map(({ id }) => id)
    // A record whose message did not get out before the kill is allowed, so unknown ids are
    // dropped. An acknowledged one that is missing or doubled makes the lists differ.
    expect(ids.filter((id) => acknowledged.includes(id)).sort()).toEqual(acknowledged.toSorted())

    // A sale takes two of each product, a write-off one. After 3 sales and 2 write-offs 8 are
    // gone, so the stock and the sum of the movements must both lead to 99,992.
    const taken = 2 * sales.length + writeOffs.length
    for (const { id } of GOODS) {
      const moved = movements.filter(({ productId }) => productId === id).reduce((sum, { qty }) => sum + qty, 0)
      const stock = products.find((product) => product.id === id)?.stock
      expect({ stock, byMovements: STOCK + moved }).toEqual({ stock: STOCK - taken, byMovements: STOCK - taken })
    }

    // A closing that counted 2 sales gives its id twice, and just 2 sales must carry it. Sales
    // without a closing drop out.
    const counted = closings.flatMap(({ id, totalTrxCount }) => Array(totalTrxCount).fill(id))
    expect(sales.flatMap(({ klerkId }) => klerkId ?? []).sort()).toEqual(counted.sort())
  }
}

test('a sale on credit with points is whole after a kill at its receipt, and all of it reaches the backend', async () => {
  const backend = await JourneyBackend.start(inject('builtPages'))
  onTestFinished(() => backend.close())
  const switchOn = await deviceOnDisk(backend, { user: storeHead, members: [{ ...member, points: 2000 }] })

  // A browser that is closed in peace writes its key-value store, so the cart is on the disk before the sale.
  const before = await openTab(await switchOn())
  await inPage(before, ({ syncToSupabase }) => syncToSupabase(false))
  await inPage(before, ({ addToCart }, id) => addToCart(id, 2), kopi.id)
  await before.context().close()

  const till = await openTab(await switchOn())
  const kill = await killSwitchOf(till.context())
  // Nothing of the sale can leave before the kill, so the rows checked below come from what the
  // disk kept. The next start has a new context, which is online.
  await till.context().setOffline(true)
  await inPage(till, ({ selectMemberForCart }, id) => selectMemberForCart(id), member.id)
  await till.locator('#btn-main-pay-desktop').click()
  await till.getByRole('button', { name: 'Tukar maksimal' }).click()
  await till.locator('#tab-method-kasbon').click()
  await till.locator('#checkout-kasbon-dp').fill('3000')
  await till.locator('#btn-process-payment').click()
  await till.locator('#modal-receipt').waitFor()
  await kill()

  const after = await openTab(await switchOn())
  // The cart was on the disk before the sale, so a sale saved without emptying it would show here.
  expect(await inPage(after, ({ posStore }) => posStore.items)).toEqual([])
  // The silent cycle, which sends only what it knows to be unsent.
  await inPage(after, ({ syncToSupabase }) => syncToSupabase(true))
  const rows = (table: string) => expect.poll(() => backend.primary.rows(table), { timeout: 60_000 })
  await rows('transactions').toMatchObject([{ payment_method: 'KASBON+POIN' }])
  await rows('kasbon_records').toMatchObject([{ principal_amount: 8000 }])
  await rows('kasbon_payments').toMatchObject([{ amount: 3000 }])
  await rows('members').toMatchObject([{ points: 40 }])
  expect(await storedStock(after, kopi)).toBe(10)
}, 300_000)

/** Answers what starts the browser of a device that keeps its records from one start to the next. */
async function deviceOnDisk(backend: JourneyBackend, shop: ShopOptions): Promise<() => Promise<BrowserContext>> {
  const profile = await mkdtemp(join(tmpdir(), 'velmoran-profile-'))
  // These callbacks run in reverse order, so the folder goes after the browsers registered below
  // are closed.
  onTestFinished(() => rm(profile, { recursive: true, maxRetries: 20 }))
  const switchOn = async () => {
    const device = await launchOnDisk(profile, backend.address)
    onTestFinished(() => device.close())
    device.setDefaultTimeout(60_000)
    return device
  }
  await backend.reset()
  const fresh = await switchOn()
  await fillDevice(await fresh.newPage(), await backend.signIn(deviceOf(shop)))
  await fresh.close()
  return switchOn
}
