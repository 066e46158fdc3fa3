import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { deviceOf } from '../support/device.js'
import { kopi, mie } from '../support/samples.js'
import { JourneyBackend } from './support/backend.js'
import { fillDevice, killSwitchOf, launchOnDisk } from './support/browser.js'
import { buildPages } from './support/build_pages.js'
import { inPage, openTab } from './support/till.js'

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
  const profile = await mkdtemp(join(tmpdir(), 'velmoran-profile-'))
  onTestFinished(() => rm(profile, { recursive: true, maxRetries: 5 }))
  const switchOn = async () => {
    const device = await launchOnDisk(profile, backend.address)
    onTestFinished(() => device.close())
    return device
  }

  await backend.reset()
  const fresh = await switchOn()
  await fillDevice(await fresh.newPage(), await backend.signIn(deviceOf({ products: GOODS })))
  await fresh.close()

  const acknowledged: string[] = []
  for (const count of KILLS) {
    const till = await openTab(await switchOn())
    await expectWhole(till, acknowledged)
    const kill = await killSwitchOf(till.context())
    const enough = acknowledged.length + count
    await new Promise((resolve, reject) => {
      till.on('pageerror', reject)
      till.on('console', (message) => {
        const [word, id = ''] = message.text().split(' ')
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
    expect(ids.filter((id) => acknowledged.includes(id)).sort()).toEqual(acknowledged.toSorted())

    const taken = 2 * sales.length + writeOffs.length
    for (const { id } of GOODS) {
      const moved = movements.filter(({ productId }) => productId === id).reduce((sum, { qty }) => sum + qty, 0)
      const stock = products.find((product) => product.id === id)?.stock
      expect({ stock, byMovements: STOCK + moved }).toEqual({ stock: STOCK - taken, byMovements: STOCK - taken })
    }

    const counted = closings.flatMap(({ id, totalTrxCount }) => Array(totalTrxCount).fill(id))
    expect(sales.flatMap(({ klerkId }) => klerkId ?? []).sort()).toEqual(counted.sort())
  }
}
