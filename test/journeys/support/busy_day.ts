/*
 * Each step awaits its own save and throws if that save failed, so an id reaches the console only
 * after its write was reported done. Steps run one after the other, never side by side, and the
 * first error ends the loop. The work starts as soon as the module is loaded.
 */
import { normalizeWasteRecord, type ProductRecord } from '../../../src/domain/index.js'
import { klerkRepository } from '../../../src/store/closing/klerk_repository.js'
import { authStore } from '../../../src/store/live/auth_store.js'
import { transactionRepository } from '../../../src/store/repositories/transaction_repository.js'
import { pos } from '../../../src/store/state/pos.js'
import { saveStockDocument } from '../../../src/store/stock/stock_document.js'

/* Built with the till and loaded into it: sells, writes off and closes without end, and logs what it was told is saved. */

async function sell(goods: readonly ProductRecord[]): Promise<string> {
  const id = `TRX-${crypto.randomUUID()}`
  const items = goods.map(({ id, name, priceA }) => ({ productId: id, name, price: priceA, qty: 2 }))
  const result = await transactionRepository.processTransaction({ id, items, cashier: pos.currentUser?.name })
  if (!result.success) throw new Error(result.error)
  return id
}

async function writeOff(goods: readonly ProductRecord[]): Promise<string> {
  const id = `WST-${crypto.randomUUID()}`
  const result = await saveStockDocument(() => ({
    document: { list: 'wasteRecords', record: normalizeWasteRecord({ id, qty: 1 }, pos.settings.storeId) },
    requests: goods.map((product) => ({ type: 'OUT_DAMAGE', productId: product.id, qty: 1 })),
  }))
  if (!result.success) throw new Error(result.error)
  return id
}

async function closeShift(): Promise<string> {
  // The record is there at once, but its save is still running: the id is handed on only when
  // `saved` has resolved with success.
  const { record, saved } = klerkRepository.submitClosingKlerk(100_000)
  const result = await saved
  if (!result.success) throw new Error(result.error)
  return record.id
}

async function work(): Promise<never> {
  for (;;) {
    // Looked at on every round, since the round before ended with a closing.
    if (!pos.activeShift) authStore.openShift()
    for (const step of [sell, writeOff, closeShift]) console.info('saved', await step(pos.products))
  }
}

// Not awaited, as the promise never resolves.
void work()
