/*
 * Repairs products, stock mutations and goods receipts in memory, in that order, and then saves
 * the lists that changed. The product pass notes each old id with its new one, and the later
 * passes use that map to redirect their references. Receipts come last because they take lost
 * lines and costs from the other two lists. Every pass compares before it writes, so records that
 * are already right cause no save.
 */
import {
  findProduct,
  getEffectiveUnitCost,
  isLegacyDummyStoreId,
  isRealStoreId,
  type LpbLine,
  type LpbRecord,
  normalizeLpbRecord,
  type StockMutationRecord,
  sumBy,
  toPositiveAmount,
  toTrimmedText,
} from '../../../domain/index.js'
import type { POSStore } from '../pos_state.js'
import { ensureStoreScopedId, givenStoreId } from '../scoped_ids.js'

/**
 * Puts right what older versions stored: records without a store, ids without the store in them, goods receipts
 * without lines or costs. It runs with every sync, so it never makes a product and never touches the stock: old
 * receipts would bring back what has been sold since. Answers whether anything changed.
 */
export function repairIdsAndReceipts(pos: POSStore, storeId?: string): boolean {
  const store = givenStoreId(pos, storeId)
  if (!isRealStoreId(store)) return false
  const movedIds = new Map<string, string>()
  const products = repairProducts(pos, store, movedIds)
  // An id with the store in it is returned as it stands, so repeated runs don't prefix it again.
  // One that no product holds any more, such as PRD-0001 of removed goods, is still converted by
  // its prefix; other unknown ids stay.
  const currentId = (id: string) => {
    if (id.includes(store)) return id
    return movedIds.get(id) ?? (id.startsWith('PRD-') ? ensureStoreScopedId(pos, id, 'PRD', store) : id)
  }
  // Must run before the receipts: findCost compares their new product ids with those in the
  // mutations.
  const mutations = repairMutations(pos, store, currentId)
  let receipts = false
  for (const receipt of pos.lpbRecords) if (repairReceipt(pos, receipt, store, currentId)) receipts = true
  if (products) pos.saveProducts()
  if (receipts) pos.saveLpbRecords()
  if (mutations) pos.saveMutations()
  return products || receipts || mutations
}

function repairProducts(pos: POSStore, store: string, movedIds: Map<string, string>): boolean {
  // Also grows during the loop, so that two products can't be given the same new id.
  const takenIds = new Set(pos.products.map((product) => product.id))
  let changed = false
  for (const product of pos.products) {
    if (!product.storeId || isLegacyDummyStoreId(product.storeId)) {
      product.storeId = store
      changed = true
    }
    if (!product.id || product.id.includes(store)) continue
    const id = ensureStoreScopedId(pos, product.id, 'PRD', store)
    // Noted even if the new id is taken: references then move to the product that holds it, and
    // this one is only deactivated below.
    movedIds.set(product.id, id)
    if (!takenIds.has(id)) {
      takenIds.add(id)
      // The backend doesn't know the new id yet, and a pull drops what is sent but missing there.
      Object.assign(product, { id, updatedAt: new Date().toISOString(), synced: false })
      changed = true
    } else if (product.isActive) {
      product.isActive = false
      changed = true
    }
  }
  return changed
}

function repairMutations(pos: POSStore, store: string, currentId: (id: string) => string): boolean {
  let changed = false
  for (const [index, mutation] of pos.mutations.entries()) {
    const productId = currentId(mutation.productId)
    // An existing store is kept, whichever it is; only an empty one is filled.
    if (mutation.storeId && productId === mutation.productId) continue
    // A save doesn't notice a sent movement that was changed in place.
    pos.mutations[index] = { ...mutation, storeId: mutation.storeId || store, productId }
    changed = true
  }
  return changed
}

function repairReceipt(pos: POSStore, receipt: LpbRecord, store: string, currentId: (id: string) => string): boolean {
  // Once the lines were stored as JSON text.
  const isList = Array.isArray(receipt.items)
  const stored = isList ? receipt.items : normalizeLpbRecord(receipt).items
  // Mutations are consulted only for a receipt without any lines, so existing lines are never
  // mixed with rebuilt ones.
  const lines = stored.length > 0 ? stored : linesFromMutations(receipt, pos.mutations)
  const items = lines.map((line) => repairLine(pos, line, currentId))
  // A sum of zero falls back to the stored total, so a receipt whose lines can't be found keeps
  // the totals it had.
  const repaired: Partial<LpbRecord> = {
    storeId: store,
    totalItems: items.length || receipt.totalItems,
    totalQty: sumBy(items, (line) => line.qty) || receipt.totalQty,
    totalValue: sumBy(items, (line) => line.subtotal) || receipt.totalValue,
  }
  // Comparing lines by identity is enough, because repairLine returns the same object for a line
  // that needs no change.
  const isSound =
    isList &&
    items.every((line, index) => line === receipt.items[index]) &&
    Object.entries(repaired).every(([field, value]) => Reflect.get(receipt, field) === value)
  if (!isSound) Object.assign(receipt, repaired, { items })
  return !isSound
}

function linesFromMutations(receipt: LpbRecord, mutations: readonly StockMutationRecord[]): LpbLine[] {
  // A receipt without an invoice number is looked for by its own id in the notes.
  const invoiceNo = toTrimmedText(receipt.invoiceNo) || receipt.id
  return mutations
    .filter(({ type }) => type === 'IN_SUPPLIER' || type === 'IN')
    .filter(({ lpbId, note, reason }) => lpbId === receipt.id || (note || reason).includes(invoiceNo))
    .map((mutation) => {
      const qty = Math.abs(mutation.qty)
      // The selling price stands in where the movement has no cost.
      const costPrice = mutation.costPrice || mutation.sellPrice
      return {
        productId: mutation.productId,
        name: mutation.productName || 'Produk',
        barcode: mutation.barcode,
        unit: 'Bks',
        qty,
        costPrice,
        subtotal: qty * costPrice,
      }
    })
}

/** The line itself when nothing is wrong with it. */
function repairLine(pos: POSStore, line: LpbLine, currentId: (id: string) => string): LpbLine {
  // Some lines name their product only in id.
  const reference = line.productId || line.id || ''
  const productId = currentId(reference)
  const qty = toPositiveAmount(line.qty)
  // A positive cost on the line wins over the product's present one, so a later price change
  // doesn't rewrite old receipts.
  const costPrice = toPositiveAmount(line.costPrice) || findCost(pos, { ...line, productId })
  const subtotal = qty * costPrice
  const isSound =
    productId === line.productId && qty === line.qty && costPrice === line.costPrice && subtotal === line.subtotal
  if (isSound) return line
  // The line's id follows only if the reference moved; otherwise it keeps its own.
  return { ...line, productId, qty, costPrice, subtotal, ...(productId !== reference && { id: productId }) }
}

function findCost(pos: POSStore, { productId, barcode, name }: LpbLine): number {
  const cost = getEffectiveUnitCost(findProduct(pos.products, productId, barcode, name))
  if (cost > 0) return cost
  // Takes the first priced movement in list order that shares the product id, the barcode or the
  // name in any case. Empty values match nothing, or goods without a barcode would lend each other
  // their costs.
  const movement = pos.mutations
    .filter((mutation) => mutation.costPrice > 0 || mutation.sellPrice > 0)
    .find((mutation) =>
      [
        [productId, mutation.productId],
        [barcode, mutation.barcode],
        [name.toLowerCase(), mutation.productName.toLowerCase()],
      ].some(([wanted, own]) => wanted && wanted === own),
    )
  return movement?.costPrice || movement?.sellPrice || 0
}
