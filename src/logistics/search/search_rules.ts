import { compareNames, type ProductRecord } from '../../domain/index.js'

const BULK_UNITS = ['bal', 'dus', 'kg']

/** What a repack may break open. */
export function isBulkProduct({ unit, name }: ProductRecord): boolean {
  return BULK_UNITS.includes(unit.toLowerCase()) || /bal|kg/i.test(name)
}

export function sortedByName(products: readonly ProductRecord[]): ProductRecord[] {
  return products.toSorted((a, b) => compareNames(a.name, b.name))
}

/** A deleted product may share its name and its barcode with the one that has followed it. */
export function activeFirst(products: readonly ProductRecord[]): ProductRecord[] {
  return products.toSorted((a, b) => Number(b.isActive) - Number(a.isActive))
}

/** By name, barcode or id; names that begin with the query come first. */
export function matchingProducts(products: readonly ProductRecord[], query: string): ProductRecord[] {
  const text = query.trim().toLowerCase()
  const found = sortedByName(
    products.filter(({ name, barcode, id }) => [name, barcode, id].some((each) => each.toLowerCase().includes(text))),
  )
  const leads = ({ name }: ProductRecord) => name.toLowerCase().startsWith(text)
  return [...found.filter(leads), ...found.filter((product) => !leads(product))]
}

/** A barcode counts as it is written, an id in any case. */
export function productWithCode(products: readonly ProductRecord[], code: string): ProductRecord | undefined {
  const id = code.toLowerCase()
  return products.find((product) => product.barcode === code || product.id.toLowerCase() === id)
}
