import { compareNames, type ProductRecord } from '../domain/index.js'

/** By name, barcode or category; names that begin with the query come first. */
export function searchProducts(products: readonly ProductRecord[], query: string): ProductRecord[] {
  const text = query.trim().toLowerCase()
  const found = products
    .filter(({ name, barcode, category }) =>
      [name, barcode, category].some((each) => each.toLowerCase().includes(text)),
    )
    .sort((a, b) => compareNames(a.name, b.name))
  const leads = ({ name }: ProductRecord) => name.toLowerCase().startsWith(text)
  return [...found.filter(leads), ...found.filter((product) => !leads(product))]
}
