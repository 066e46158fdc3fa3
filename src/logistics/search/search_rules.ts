import { compareNames, isNamedBy, type ProductRecord } from '../../domain/index.js'

const BULK_UNITS = ['bal', 'dus', 'kg']

/** What a repack may break open. */
export function isBulkProduct({ unit, name }: ProductRecord): boolean {
  return BULK_UNITS.includes(unit.toLowerCase()) || /bal|kg/i.test(name)
}

/** A deleted product stands after the one that has followed it under the same name. */
export function sortedByName(products: readonly ProductRecord[]): ProductRecord[] {
  return products.toSorted((a, b) => compareNames(a.name, b.name) || Number(b.isActive) - Number(a.isActive))
}

/** The older dialogs find deleted products too, but never in place of the successor that has their code. */
export function preferActive(found: readonly ProductRecord[]): ProductRecord | undefined {
  return found.find(({ isActive }) => isActive) ?? found[0]
}

/** Whether the name, a barcode or the id holds a text, which is in lower case. */
export function mentions(product: ProductRecord, text: string): boolean {
  return isNamedBy(product, text) || product.id.toLowerCase().includes(text)
}

/** By name, barcode or id; names that begin with the query come first. */
export function matchingProducts(products: readonly ProductRecord[], query: string): ProductRecord[] {
  const text = query.trim().toLowerCase()
  const found = sortedByName(products.filter((product) => mentions(product, text)))
  const leads = ({ name }: ProductRecord) => name.toLowerCase().startsWith(text)
  return [...found.filter(leads), ...found.filter((product) => !leads(product))]
}

/** What stands in the search while a product is picked. */
export function pickLabel({ name, barcode, id }: ProductRecord): string {
  return `${name} (${barcode || id})`
}
