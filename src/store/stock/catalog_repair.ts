/*
 * Works out products and their stock from the documents that mention them. Ids and receipts are
 * repaired first, then deliveries add missing products and fill in missing prices, and last the
 * stock of active products at 0 is summed up from receipts, mutations and sales. The steps share
 * one finder that maps a mention to a product object, so products have to be changed in place
 * between them.
 */
import {
  findProduct,
  isRealStoreId,
  type ProductRecord,
  type StockMutationRecord,
  signedQuantity,
} from '../../domain/index.js'
import type { POSStore } from '../state/pos_state.js'
import { repairIdsAndReceipts } from '../state/repairs/receipt_repair.js'
import { ensureStoreScopedId, generateProductId, givenStoreId } from '../state/scoped_ids.js'
import { blankProduct } from './product_fields.js'

/** What a receipt, a mutation or a sale says of a product. */
interface Mention {
  productId: string
  barcode?: string
  name: string
  qty: number
}

interface Delivery extends Mention {
  unit: string
  costPrice: number
  sellPrice: number
  isReceipt: boolean
}

type FindMentioned = (mention: Mention) => ProductRecord | undefined

const SUPPLIES = ['IN_SUPPLIER', 'IN']
const DELIVERIES = [...SUPPLIES, 'SO_PLUS', 'IN_REPACK', 'IN_SUPPLIER_REPLACEMENT']

/**
 * Rebuilds a lost catalogue: adds the products that only receipts and mutations know, and counts the stock of products
 * that have none. Only for a call by hand, since it brings back goods that were removed or sold out.
 */
export function normalizeLogisticsCatalogAndLpb(pos: POSStore, storeId?: string): boolean {
  const store = givenStoreId(pos, storeId)
  if (!isRealStoreId(store)) return false
  let changed = false
  // The callback sets `changed`, so it has to run before `batch` returns; the promise itself isn't
  // awaited.
  void pos.batch(() => {
    const repaired = repairIdsAndReceipts(pos, store)
    const find = mentionFinder(pos, store)
    const completed = completeCatalog(pos, store, find)
    const restocked = restockEmptyProducts(pos, find)
    // Repaired ids or receipts alone don't lead to a save of the products here, though they do
    // count as a change in the answer.
    if (completed || restocked) pos.saveProducts()
    changed = repaired || completed || restocked
  })
  return changed
}

/** Remembers what it found, since thousands of rows mention the same few products. */
function mentionFinder(pos: POSStore, store: string): FindMentioned {
  const found = new Map<string, ProductRecord>()
  return ({ productId, barcode, name }) => {
    const key = JSON.stringify([productId, barcode, name])
    // An empty id has to stay empty: ensureStoreScopedId would generate a new one for it, which no
    // product has.
    const id = productId && ensureStoreScopedId(pos, productId, 'PRD', store)
    const product = found.get(key) ?? findProduct(pos.products, id, barcode, name)
    // Misses aren't remembered, because completeCatalog may add the product right after a failed
    // search.
    if (product) found.set(key, product)
    return product
  }
}

function completeCatalog(pos: POSStore, store: string, find: FindMentioned): boolean {
  let changed = false
  for (const delivery of deliveriesOf(pos)) {
    // With nothing to find it by, such a line would add another unknown product on each run.
    if (!delivery.productId && !delivery.barcode && !delivery.name) continue
    const product = find(delivery)
    // Pushed at once, so that a later delivery of the same goods finds it instead of adding it
    // twice. Its stock stays 0 until restockEmptyProducts counts it.
    if (!product) pos.products.push(deliveredProduct(pos, store, delivery))
    if (!product || fillPrices(product, delivery)) changed = true
  }
  return changed
}

function deliveriesOf(pos: POSStore): Delivery[] {
  const received = receiptLines(pos).map((line) => ({
    ...line,
    unit: line.unit || 'Bks',
    sellPrice: line.sellPrice ?? line.price ?? 0,
    isReceipt: true,
  }))
  const moved = pos.mutations
    .filter(({ type }) => DELIVERIES.includes(type))
    .map((mutation) => ({ ...mutation, name: mutation.productName, unit: 'Bks', isReceipt: false }))
  // Receipts go first, so a product known from both takes its unit and prices from the receipt.
  return [...received, ...moved]
}

function deliveredProduct(pos: POSStore, store: string, delivery: Delivery): ProductRecord {
  const { productId, barcode, name, unit, costPrice, sellPrice } = delivery
  const id = productId ? ensureStoreScopedId(pos, productId, 'PRD', store) : generateProductId(pos, store)
  const blank = blankProduct(id, store)
  // Cost and selling price stand in for each other: a cost of 500 without a selling price gives a
  // price of 500 as well.
  const price = sellPrice || costPrice
  return {
    ...blank,
    barcode: barcode || blank.barcode,
    name: name || blank.name,
    unit,
    price,
    priceA: price,
    costPrice: costPrice || price,
  }
}

function fillPrices(product: ProductRecord, { sellPrice, costPrice, isReceipt }: Delivery): boolean {
  const lacksPrice = product.isActive && product.price <= 0 && sellPrice > 0
  // Unlike the selling price, a missing cost is filled from receipts only, not from mutations.
  const lacksCost = product.isActive && product.costPrice <= 0 && costPrice > 0 && isReceipt
  if (lacksPrice) Object.assign(product, { price: sellPrice, priceA: sellPrice })
  if (lacksCost) product.costPrice = costPrice
  return lacksPrice || lacksCost
}

function restockEmptyProducts(pos: POSStore, find: FindMentioned): boolean {
  const isSupply = ({ type }: StockMutationRecord) => SUPPLIES.includes(type)
  const received = sumByProduct(receiptLines(pos), find)
  const supplied = sumByProduct(pos.mutations.filter(isSupply).map(toMention), find)
  const moved = sumByProduct(pos.mutations.filter((mutation) => !isSupply(mutation)).map(toMention), find)
  const sold = sumByProduct(unbookedSales(pos), find)
  let changed = false
  for (const product of pos.products) {
    if (!product.isActive || product.stock !== 0) continue
    // A receipt and its supply mutation can tell of the same goods, so the larger sum counts, not
    // both: 10 received and 10 supplied make 10. Other mutations carry their sign, so a sale of -4
    // is added and leaves 6, whereas quantities from sale documents are subtracted.
    const stock = Math.max(received(product), supplied(product)) + moved(product) - sold(product)
    // A result of 0 or less leaves the product untouched, so it isn't reported as changed.
    if (stock <= 0) continue
    Object.assign(product, { stock, updatedAt: new Date().toISOString() })
    changed = true
  }
  return changed
}

function receiptLines(pos: POSStore) {
  return pos.lpbRecords.flatMap((receipt) => receipt.items)
}

function toMention({ productId, barcode, productName, type, qty }: StockMutationRecord): Mention {
  return { productId, barcode, name: productName, qty: signedQuantity(type, qty) }
}

/** Older versions wrote no mutation for a sale. */
function unbookedSales(pos: POSStore): Mention[] {
  // One OUT_SALE mutation is enough to leave out the transactions, whose items would otherwise be
  // deducted a second time.
  const areBooked = pos.mutations.some(({ type }) => type === 'OUT_SALE')
  return areBooked ? [] : pos.transactions.flatMap((sale) => sale.items)
}

function sumByProduct(mentions: readonly Mention[], find: FindMentioned): (product: ProductRecord) => number {
  // Keyed by the product object, not its id, so the sums are found only for the very objects that
  // `find` returned.
  const sums = new Map<ProductRecord, number>()
  for (const mention of mentions) {
    const product = find(mention)
    if (product) sums.set(product, (sums.get(product) ?? 0) + mention.qty)
  }
  return (product) => sums.get(product) ?? 0
}
