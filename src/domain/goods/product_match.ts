import { toTrimmedText } from '../base/fields.js'
import { fieldsOf } from '../base/plain_record.js'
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

/**
 * Where goods go that were sold, entered or claimed some time ago: to their product or, if that has been deleted since,
 * to the one that sells under its barcode now. Only a void goes back to the very product that it has moved.
 */
export function successorOf(product: ProductRecord, products: readonly ProductRecord[]): ProductRecord {
  const successor = product.isActive ? product : findProduct(products, undefined, product.barcode)
  return successor?.isActive ? successor : product
}

/** The records that the list holds now: a save may have replaced them by copies. */
export function currentRecords(products: readonly ProductRecord[], records: readonly ProductRecord[]): ProductRecord[] {
  const current = productFinder(products)
  return records.map((record) => current(record.id) ?? record)
}

/** Where each id stood when a list was last read through. Lists change in place, so every hit is checked. */
const positions = new WeakMap<readonly object[], Map<unknown, number>>()

/** Finds products by id for one piece of work. It reads the list once at most, and only for an id that has moved. */
export function productFinder<Item extends object = ProductRecord>(products: readonly Item[]) {
  let hasRead = false
  const find = (id: unknown): Item | undefined => {
    const product = products[positions.get(products)?.get(id) ?? -1]
    if (product && fieldsOf(product).id === id) return product
    if (hasRead) return undefined
    hasRead = true
    positions.set(products, new Map(products.map((each, at) => [fieldsOf(each).id, at])))
    return find(id)
  }
  return find
}

function findActiveFirst(
  products: readonly ProductRecord[],
  isMeant: (product: ProductRecord) => boolean,
): ProductRecord | undefined {
  return products.find((product) => product.isActive && isMeant(product)) ?? products.find(isMeant)
}
