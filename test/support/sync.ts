import { onTestFinished, vi } from 'vitest'
import type { PlainRecord, ProductRecord } from '../../src/domain/index.js'
import { transactionRepository } from '../../src/store/repositories/transaction_repository.js'
import { pos } from '../../src/store/state/pos.js'
import type { StockMutationRequest } from '../../src/store/stock/move_stock.js'
import { saveStockDocument } from '../../src/store/stock/stock_document.js'
import { connectionManager } from '../../src/sync/connection/connection_manager.js'
import { syncToSupabase } from '../../src/sync/cycle/sync_cycle.js'
import { syncState } from '../../src/sync/cycle/sync_state.js'
import { stopAutoSync } from '../../src/sync/cycle/triggers.js'
import { STOCK_RECON } from '../../src/sync/stock/reconcile.js'
import { knownRows } from '../journeys/support/known_rows.js'
import { testBackend } from './backend.js'
import { deviceOf, type ShopOptions } from './device.js'
import { STORE_ID, testShop } from './shop.js'

export const DELTAS = { path: '/rest/v1/rpc/apply_stock_delta' }

/** The test shop with a backend that knows its goods, staff and members. Nothing syncs unless the test says so. */
export async function connectedShop(options?: ShopOptions) {
  const backend = await testBackend()
  for (const [table, rows] of knownRows(deviceOf(options)))
    if (rows.length > 0) await backend.primary.insert(table, rows)
  await testShop(options)
  connectionManager.switchToPrimary()
  onTestFinished(endSync)
  const { primary } = backend
  /** What another till's reconciliation does to the primary. */
  async function deliverElsewhere({ id }: Pick<ProductRecord, 'id'>, delta: number, isFollowed = false): Promise<void> {
    await primary.sql('update products set stock = stock + $1, updated_at = now() where id = $2', [delta, id])
    const tally = '0-TALLY-K2'
    const isNew = !(await primary.rows('products')).some((row) => row.id === tally)
    if (isNew) await primary.insert('products', [{ id: tally, name: '', is_active: false }])
    const count = 'stock - stock % 2 + 2 + $2::int'
    await primary.sql(`update products set stock = ${count}, updated_at = now() where id = $1`, [
      tally,
      Number(isFollowed),
    ])
  }
  return {
    ...backend,
    deliverElsewhere,
    /** What another till's sale or delivery does to the primary. */
    async moveElsewhere({ id }: Pick<ProductRecord, 'id'>, qty: number): Promise<void> {
      const type = qty < 0 ? 'OUT_SALE' : 'IN_SUPPLIER'
      await primary.insert('stock_mutations', [{ id: crypto.randomUUID(), product_id: id, type, qty }])
      await deliverElsewhere({ id }, qty)
    },
    /** The product's stock on this device and on the primary. */
    async stocksOf({ id }: Pick<ProductRecord, 'id'>): Promise<unknown[]> {
      return [listedProduct({ id })?.stock, (await primary.rows('products')).find((row) => row.id === id)?.stock]
    },
    /** The bodies that were posted to a table of the primary. */
    async posted(table: string): Promise<unknown[]> {
      const isMeant = ({ method, path }: PlainRecord) => method === 'POST' && path === `/rest/v1/${table}`
      return (await primary.requests()).filter(isMeant).map(({ body }) => body)
    },
  }
}

/** As `connectedShop`, after its first cycle and with an empty log of requests. */
export async function syncedShop(options?: ShopOptions) {
  const shop = await connectedShop(options)
  const { success, error } = await syncToSupabase(false)
  if (!success) throw new Error(`The first cycle has failed: ${error}`)
  await shop.primary.handle('DELETE /__test/log')
  return shop
}

/** A pulling cycle, on the primary if that answers. */
export async function syncNow() {
  await connectionManager.resolveActiveEndpoint(true)
  return syncToSupabase(true, true)
}

/** A cycle that a test has left running would write its records into the next one's shop and backend. */
async function endSync(): Promise<void> {
  stopAutoSync()
  syncState.queuedSyncRequest = undefined
  const isSyncing = () => syncState.syncInFlight || STOCK_RECON.busy
  if (!isSyncing()) return
  // Cuts whatever answers are staged to come late.
  await testBackend()
  await vi.waitUntil(() => !isSyncing(), { timeout: 60_000 })
}

/** Keeps the answer to the next such request from the till: `held` tells that it has come, `release` hands it over. */
export function holdAnswer(method: 'GET' | 'POST', table: string): { held: Promise<void>; release(): void } {
  const send = globalThis.fetch
  let release = () => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  const held = new Promise<void>((tell) => {
    const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
      const answer = await send(address, request)
      if ((request?.method ?? 'GET') !== method || new URL(answer.url).pathname !== `/rest/v1/${table}`) return answer
      spy.mockRestore()
      tell()
      await released
      return answer
    })
  })
  onTestFinished(release)
  return { held, release }
}

export function listedProduct({ id }: Pick<ProductRecord, 'id'>): ProductRecord | undefined {
  return pos.products.find((product) => product.id === id)
}

export async function sellPastScreens({ id, name, priceA }: ProductRecord, qty: number): Promise<string> {
  const items = [{ productId: id, name, price: priceA, qty }]
  const sale = { id: `TRX-K1-${crypto.randomUUID()}`, storeId: STORE_ID, cashier: pos.currentUser?.name, items }
  const result = await transactionRepository.processTransaction(sale)
  if (!result.success) throw new Error(result.error)
  return sale.id
}

export async function moveStock(...requests: StockMutationRequest[]): Promise<void> {
  const result = await saveStockDocument(() => ({ requests, skipCloudSync: true }))
  if (!result.success) throw new Error(result.error)
}
