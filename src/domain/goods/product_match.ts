import { toTrimmedText } from '../base/fields.js'
import type { ProductRecord } from './product_record.js'

/**
 * The product that a movement, a line or a code means. Deleted products stay in the list and may share a barcode or
 * a name with their successor: the id decides over the whole list, the rest only where no product has that id.
 */
export function findProduct(
  products: readonly ProductRecord[],
  id?: string,
  barcode?: string,
  name?: string,
): ProductRecord | undefined {
  const code = toTrimmedText(barcode)
  const label = toTrimmedText(name).toLowerCase()
  return (
    (id ? products.find((product) => product.id === id) : undefined) ??
    (code ? findActiveFirst(products, (product) => product.barcode.trim() === code) : undefined) ??
    (label ? findActiveFirst(products, (product) => product.name.trim().toLowerCase() === label) : undefined)
  )
}

/** The records that the list holds now: a save may have replaced them by copies. */
export function currentRecords(products: readonly ProductRecord[], records: readonly ProductRecord[]): ProductRecord[] {
  const current = new Map(products.map((product) => [product.id, product]))
  return records.map((record) => current.get(record.id) ?? record)
}

function findActiveFirst(
  products: readonly ProductRecord[],
  isMeant: (product: ProductRecord) => boolean,
): ProductRecord | undefined {
  return products.find((product) => product.isActive && isMeant(product)) ?? products.find(isMeant)
}
