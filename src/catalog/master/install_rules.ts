import { codesOf, generateRandomToken, normalizeProductRecord, type ProductRecord } from '../../domain/index.js'
import type { FmcgCatalogEntry } from './fmcg_catalog.js'
import { CATALOG_MARKS } from './master_catalog.js'

export interface Installation {
  /** New products, and copies of deleted ones that come back. */
  added: ProductRecord[]
  /** How many of the entries the store sells already. */
  present: number
}

export interface InstallingStore {
  products: readonly ProductRecord[]
  storeId: string
  /** The form that an id takes once the store's id is in it. */
  scopedId(id: string): string
}

/** No barcode enters twice, and what the store has made of a product stays. */
export function planInstallation(entries: readonly FmcgCatalogEntry[], store: InstallingStore): Installation {
  const marks = { ...CATALOG_MARKS, isActive: true, updatedAt: new Date().toISOString(), synced: false }
  const keyOf = ({ barcode, id }: ProductRecord) => barcode || id
  const usedIds = new Set(store.products.map(({ id }) => id))
  const presentKeys = new Set(store.products.filter(({ isActive }) => isActive).flatMap(codesOf))
  // Of several deleted products with one code, the first comes back.
  const deleted = new Map(store.products.toReversed().map((product) => [keyOf(product), product]))

  const newProduct = (entry: FmcgCatalogEntry): ProductRecord => {
    const isUsed = usedIds.has(entry.id) || usedIds.has(store.scopedId(entry.id))
    const id = isUsed ? `FMCG-${Date.now().toString(36)}-${generateRandomToken(4).toLowerCase()}` : entry.id
    usedIds.add(id)
    const noWholesale = { wholesalePrice: 0, wholesaleMinQty: 0 }
    return normalizeProductRecord({ ...entry, ...noWholesale, id, storeId: store.storeId })
  }

  const added: ProductRecord[] = []
  for (const entry of entries) {
    if (presentKeys.has(entry.barcode)) continue
    presentKeys.add(entry.barcode)
    added.push({ ...(deleted.get(entry.barcode) ?? newProduct(entry)), ...marks })
  }
  return { added, present: entries.length - added.length }
}
