import type { BrowserContext, Page } from 'playwright-core'
import type { ProductRecord } from '../../../src/domain/index.js'
import type { GlobalKeys } from '../../../src/globals.js'

/** The till without its splash. */
export const TILL = '/?from=owner'

/**
 * Runs a function in the page, on its published names: `inPage(till, ({ pos }, id) => …, kopi.id)`.
 * The function sees nothing of the test but its argument, which travels as JSON.
 */
export function inPage<Result, Argument = undefined>(
  page: Page,
  work: (app: GlobalKeys, argument: Argument) => Result | Promise<Result>,
  argument?: Argument,
): Promise<Result> {
  return page.evaluate<Result>(`(${work})(globalThis, ${JSON.stringify(argument)})`)
}

/** One more tab of a device. */
export async function openTab(device: BrowserContext): Promise<Page> {
  return openTill(await device.newPage())
}

/** Opens or reloads the till, and waits for its back office and its whole history. */
export async function openTill(page: Page): Promise<Page> {
  await page.goto(TILL)
  await untilLoaded(page)
  return page
}

export async function untilLoaded(page: Page): Promise<void> {
  await page.waitForFunction(() => 'Velmoran' in globalThis)
  await inPage(page, ({ pos }) => pos.loaded.all)
}

/** Sells past the screens, at price A. */
export function sell(page: Page, id: string, ...lines: [product: ProductRecord, qty: number][]) {
  const items = lines.map(([{ id, name, priceA }, qty]) => ({ productId: id, name, price: priceA, qty }))
  return inPage(
    page,
    async ({ transactionRepository, pos }, sale) => {
      // A sale that is sent again is the same one only with the same time.
      const openedAt = pos.activeShift?.openedAt
      const details = { cashier: pos.currentUser?.name, createdAt: openedAt, shiftOpenedAt: openedAt }
      const result = await transactionRepository.processTransaction({ ...sale, ...details })
      return result.success ? { success: true, alreadySaved: result.alreadySaved } : result
    },
    { id, items },
  )
}

export function storedStock(page: Page, { id }: ProductRecord): Promise<number | undefined> {
  return inPage(page, async ({ posDB }, id) => (await posDB.get('products', id))?.stock, id)
}

/** All that the device has stored, in whichever database, as one text. */
export function everythingOn(page: Page): Promise<string> {
  return inPage(page, async () => {
    const answerOf = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => request.addEventListener('success', () => resolve(request.result)))
    const databases = (await indexedDB.databases()).map(async ({ name = '' }) => {
      const db = await answerOf(indexedDB.open(name))
      const reads = [...db.objectStoreNames].map((store) => answerOf(db.transaction(store).objectStore(store).getAll()))
      return Promise.all(reads).finally(() => db.close())
    })
    return JSON.stringify([localStorage, sessionStorage, await Promise.all(databases)], (_, value) =>
      value instanceof ArrayBuffer ? new TextDecoder().decode(value) : value,
    )
  })
}
