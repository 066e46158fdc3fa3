import { type ProductRecord, toTrimmedText } from '../../domain/index.js'
import type { FmcgCatalogEntry } from './fmcg_catalog.js'

/** The catalog's names, normalised, by their barcodes. */
export type CatalogNameMap = ReadonlyMap<string, string>

export const CATALOG_MARKS = { isMasterCatalog: true, source: 'master_fmcg' } as const

let nameMap: CatalogNameMap | undefined

/** The built-in catalog, loaded on first use; empty when that fails. */
export async function loadFmcgCatalog(): Promise<readonly FmcgCatalogEntry[]> {
  try {
    return (await import('./fmcg_catalog.js')).default
  } catch (error) {
    console.warn('[CloudImport] Gagal load offline bundled fallback:', error)
    return []
  }
}

export function normalizeCatalogName(name: unknown): string {
  return toTrimmedText(name).toLowerCase().replace(/\s+/g, ' ')
}

export function cachedCatalogNameMap(): CatalogNameMap | undefined {
  return nameMap
}

/** An empty map is not kept, so that the next call tries the catalog again. */
export async function loadFmcgCatalogNameMap(): Promise<CatalogNameMap> {
  if (nameMap) return nameMap
  const names = new Map((await loadFmcgCatalog()).map(({ barcode, name }) => [barcode, normalizeCatalogName(name)]))
  if (names.size > 0) nameMap = names
  return names
}

/** The backend keeps no marks, so the id tells too, and so do a catalog entry's barcode and name together. */
export function isMasterCatalogProduct(product?: Partial<ProductRecord> | null, names?: CatalogNameMap): boolean {
  if (!product || product.isActive === false) return false
  if (product.isMasterCatalog || product.source === CATALOG_MARKS.source) return true
  if (/(^|-)FMCG-/i.test(toTrimmedText(product.id))) return true
  const name = names?.get(toTrimmedText(product.barcode))
  return name !== undefined && name === normalizeCatalogName(product.name)
}
