import {
  normalizeTransactionRecord,
  type ProductRecord,
  type StockMutationRecord,
  TransactionModel,
  type TransactionRecord,
  toFiniteNumber,
} from '../../../domain/index.js'
import type { ListRecord } from '../collections.js'

export const SALE_NOT_WRITTEN = 'Gagal menyimpan transaksi, stok, dan mutasi ke database lokal.'

/** A line of a sale that takes goods from the stock. */
export interface SaleStockLine {
  productId: string
  quantity: number
  /** Its position among all lines, counted from 0. */
  itemIndex: number
  productName: string
  barcode: string
  costPrice: number
  sellPrice: number
}

export type SaleStockSaveResult =
  | {
      success: true
      /** The same sale had been stored before. */
      alreadySaved: boolean
      updatedProducts: ProductRecord[]
      createdMutations: StockMutationRecord[]
    }
  | { success: false; error: string; updatedProducts: []; createdMutations: [] }

/** What is stored of a sale and its products. */
export interface StoredSale {
  sale: TransactionRecord | undefined
  products: ProductsById
  /** Matters only where the sale is stored. */
  mutations: { has(id: string): boolean }
}

/** Reads inside the transaction of a sale. */
export interface SaleReader {
  get<Name extends SaleStore>(store: Name, key: string): Promise<ListRecord<Name> | undefined>
}

type SaleStore = 'transactions' | 'products' | 'mutations'
type ProductsById = ReadonlyMap<string, ProductRecord>

/** Lines without a product, such as a service, move no stock. */
export function stockLinesOf({ items }: TransactionModel): SaleStockLine[] {
  return items
    .map((item, itemIndex) => ({
      productId: item.productId,
      quantity: item.qty,
      itemIndex,
      productName: item.name,
      barcode: item.barcode,
      costPrice: item.costPrice,
      sellPrice: item.price,
    }))
    .filter(({ productId }) => productId !== '')
}

/** Reads what is stored of a sale and its products, and plans the sale against that. */
export async function decideSale(
  sale: TransactionRecord,
  lines: readonly SaleStockLine[],
  reader: SaleReader,
): Promise<SaleStockSaveResult> {
  let problem: string | undefined
  const read = <Name extends SaleStore>(store: Name, id: string, what: string) =>
    reader.get(store, id).catch((error) => {
      console.error(`[IndexedDbHelper] Gagal membaca ${id} dari ${store}:`, error)
      problem ??= `Gagal ${what} ${id}.`
      return undefined
    })
  const [stored, products] = await Promise.all([
    read('transactions', sale.id, 'memeriksa transaksi'),
    mapById([...requestedQuantities(lines).keys()].map((id) => read('products', id, 'membaca stok produk'))),
  ])
  const mutationIds = stored ? lines.map((line) => outSaleMutationId(sale, line)) : []
  const mutations = await mapById(mutationIds.map((id) => read('mutations', id, 'memeriksa mutasi penjualan')))
  return problem ? refuseSale(problem) : planSale(sale, lines, { sale: stored, products, mutations })
}

/** What each object store gets of a sale. */
export function recordsOfSale(sale: TransactionRecord, decision: SaleStockSaveResult) {
  return {
    transactions: decision.success && !decision.alreadySaved ? [sale] : [],
    products: decision.updatedProducts,
    mutations: decision.createdMutations,
  }
}

/** What has to be written for a sale, or why it can't be. */
export function planSale(
  sale: TransactionRecord,
  lines: readonly SaleStockLine[],
  stored: StoredSale,
): SaleStockSaveResult {
  if (stored.sale) {
    if (!matchesTransaction(stored.sale, sale)) {
      return refuseSale(`ID transaksi ${sale.id} sudah digunakan untuk data berbeda.`)
    }
    const mutations = lines.map((line) => createOutSaleMutation(sale, line))
    const missing = mutations.filter(({ id }) => !stored.mutations.has(id))
    return { success: true, alreadySaved: true, updatedProducts: [], createdMutations: missing }
  }
  const requested = requestedQuantities(lines)
  const shortage = checkStock(requested, stored.products)
  if (shortage) return refuseSale(shortage)
  return {
    success: true,
    alreadySaved: false,
    updatedProducts: takeFromStock(requested, stored.products),
    createdMutations: lines.map((line) => createOutSaleMutation(sale, line, stored.products.get(line.productId))),
  }
}

export function refuseSale(error: string): SaleStockSaveResult {
  return { success: false, error, updatedProducts: [], createdMutations: [] }
}

function requestedQuantities(lines: readonly SaleStockLine[]): Map<string, number> {
  const requested = new Map<string, number>()
  for (const { productId, quantity } of lines) requested.set(productId, (requested.get(productId) ?? 0) + quantity)
  return requested
}

/** Names the first product that there isn't enough of. */
function checkStock(requested: ReadonlyMap<string, number>, products: ProductsById): string | undefined {
  for (const [id, quantity] of requested) {
    const product = products.get(id)
    if (!hasCountedStock(product) || (product.stock > 0 && product.stock >= quantity)) continue
    return shortageText(product, quantity)
  }
  return undefined
}

export function shortageText({ id, name, stock }: ProductRecord, quantity: number): string {
  return `Stok "${name || id}" tidak mencukupi (tersedia: ${stock}, diminta: ${quantity}).`
}

export function createOutSaleMutation(
  sale: TransactionRecord,
  line: SaleStockLine,
  product?: ProductRecord,
): StockMutationRecord {
  const note = `Penjualan POS ${sale.id}`
  const createdAt = sale.createdAt || new Date().toISOString()
  return {
    id: outSaleMutationId(sale, line),
    storeId: sale.storeId,
    type: 'OUT_SALE',
    productId: line.productId,
    productName: product?.name || line.productName,
    barcode: product?.barcode ?? line.barcode,
    qty: -Math.abs(line.quantity),
    costPrice: toFiniteNumber(product?.costPrice || line.costPrice),
    sellPrice: line.sellPrice,
    date: sale.date,
    time: sale.time,
    note,
    reason: note,
    operator: sale.cashier || 'Kasir',
    timestamp: createdAt,
    createdAt,
    synced: false,
  }
}

function outSaleMutationId(sale: TransactionRecord, { productId, itemIndex }: SaleStockLine): string {
  return `MUT-${sale.id}-OUT_SALE-${encodeURIComponent(productId)}-${itemIndex}`
}

/** Whether both are the same sale, though one may know its cashier, have been synced or be closed into a shift. */
export function matchesTransaction(a: TransactionRecord, b: TransactionRecord): boolean {
  return contentOf(a) === contentOf(b)
}

async function mapById<Item extends { id: string }>(reads: Promise<Item | undefined>[]): Promise<Map<string, Item>> {
  const records = await Promise.all(reads)
  return new Map(records.flatMap((record) => (record ? [[record.id, record]] : [])))
}

function contentOf(sale: TransactionRecord): string {
  // A sale that is built anew from the same input gets the present date and time, beside its own createdAt.
  const { synced, klerked, klerkId, date, time, ...content } = new TransactionModel(
    normalizeTransactionRecord(sale),
  ).toJSON()
  return JSON.stringify(content)
}

function takeFromStock(requested: ReadonlyMap<string, number>, products: ProductsById): ProductRecord[] {
  const updatedAt = new Date().toISOString()
  return [...requested].flatMap(([id, quantity]) => {
    const product = products.get(id)
    return hasCountedStock(product) ? [{ ...product, stock: product.stock - quantity, updatedAt }] : []
  })
}

/** Old records may hold a text or nothing as their stock; they are sold without counting. */
function hasCountedStock(product: ProductRecord | undefined): product is ProductRecord {
  return Number.isFinite(product?.stock)
}
