import type { BrowserContext, Page } from 'playwright-core'
import type { GlobalKeys } from '../../src/globals.js'
import type { BuiltPages } from './pages.js'

/* What the journeys reach on the till's global object. */
declare global {
  var pos: GlobalKeys['pos']
  var posDB: GlobalKeys['posDB']
  var posStore: GlobalKeys['posStore']
  var transactionRepository: GlobalKeys['transactionRepository']
  var klerkRepository: GlobalKeys['klerkRepository']
}

const storeId = 'TOKO1'
export const KOPI = 'PRD-TOKO1-KOPI'
export const GULA = 'PRD-TOKO1-GULA'

const now = new Date()
const cashier = { nik: '1001', name: 'Sari', role: 'KASIR', storeId, isActive: true }

/** A till in use: its store and cashier signed in, a shift open, two products. */
const DEVICE = {
  drovi_pos_license: { storeId, clientName: 'Toko Satu' },
  drovi_pos_settings: { storeId, storeName: 'Toko Satu' },
  drovi_pos_employees: [cashier],
  drovi_pos_active_employee: cashier,
  drovi_pos_active_shift: openShift(now),
  drovi_pos_products: [
    { id: KOPI, storeId, name: 'Kopi A', barcode: '899001', costPrice: 3500, priceA: 5000, stock: 12 },
    { id: GULA, storeId, name: 'Gula B', barcode: '899002', costPrice: 13_000, priceA: 15_000, stock: 1 },
  ],
}

export function openShift(openedAt: Date): object {
  return {
    status: 'OPEN',
    shift: '1',
    initialCash: 100_000,
    cashierNik: cashier.nik,
    cashierName: cashier.name,
    cashierRole: cashier.role,
    terminalSlot: 'K1',
    openedAt: openedAt.toISOString(),
  }
}

/** Opens the till on a device with these records, by key, besides those above. */
export async function openShop({ browser, address }: BuiltPages, records: object = {}): Promise<Page> {
  const localStorage = Object.entries({ ...DEVICE, ...records }).map(([name, value]) => ({
    name,
    value: JSON.stringify(value),
  }))
  const origins = [{ origin: new URL(address).origin, localStorage }]
  const context = await browser.newContext({
    baseURL: address,
    timezoneId: 'Asia/Jakarta',
    locale: 'id-ID',
    storageState: { cookies: [], origins },
  })
  return openTill(context)
}

/** One more tab of the same device. */
export async function openTill(context: BrowserContext): Promise<Page> {
  const page = await context.newPage()
  await page.goto('/?from=owner')
  await untilLoaded(page)
  return page
}

/** The records are there, and so are the screens. */
export async function untilLoaded(page: Page): Promise<void> {
  await page.waitForFunction(
    () => globalThis.pos?._idbHydrated && document.getElementById('modal-container')?.firstElementChild,
  )
}

/** Sells so many pieces of each product, given as pairs of id and quantity. */
export function sell(page: Page, id: string, ...lines: [productId: string, qty: number][]) {
  return page.evaluate(
    async ({ id, lines, createdAt }) => {
      const items = lines.map(([productId, qty]) => {
        const product = globalThis.pos.products.find((candidate) => candidate.id === productId)
        return { productId, name: product?.name, price: product?.priceA, qty }
      })
      const result = await globalThis.transactionRepository.processTransaction({ id, items, createdAt })
      return result.success ? { success: true, alreadySaved: result.alreadySaved } : result
    },
    { id, lines, createdAt: now.toISOString() },
  )
}

export function readStock(page: Page, productId: string): Promise<number | undefined> {
  return page.evaluate(async (id) => (await globalThis.posDB.get('products', id))?.stock, productId)
}
