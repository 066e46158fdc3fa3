import { compareNames, type ProductRecord } from '../../domain/index.js'

export const SORT_TEXTS = {
  az: 'A ke Z (abjad)',
  za: 'Z ke A (abjad)',
  stockDesc: 'Stok terbanyak',
  stockAsc: 'Stok tersedikit',
  priceAsc: 'Harga termurah',
  priceDesc: 'Harga termahal',
}

export type SortKey = keyof typeof SORT_TEXTS

export const ALL_CATEGORIES = 'all'

const COMPARISONS: Partial<Record<SortKey, (a: ProductRecord, b: ProductRecord) => number>> = {
  za: (a, b) => compareNames(b.name, a.name),
  stockDesc: (a, b) => b.stock - a.stock,
  stockAsc: (a, b) => a.stock - b.stock,
  priceAsc: (a, b) => a.priceA - b.priceA,
  priceDesc: (a, b) => b.priceA - a.priceA,
}

/** The names that were last put in order, and their places in that order. */
let alphabet: { names: string[]; places: number[] } = { names: [], places: [] }

export function isSortKey(text: string): text is SortKey {
  return Object.hasOwn(SORT_TEXTS, text)
}

/** A sorted copy; products that are equal keep their order. */
export function sortProducts(products: readonly ProductRecord[], key: SortKey): ProductRecord[] {
  return products.toSorted(COMPARISONS[key] ?? ((a, b) => compareNames(a.name, b.name)))
}

/** By name, and those whose name begins with the text before those that only contain it or have it in their barcode. */
export function searchProducts(products: readonly ProductRecord[], text: string): ProductRecord[] {
  const query = text.trim().toLowerCase()
  const beginning: ProductRecord[] = []
  const containing: ProductRecord[] = []
  for (const place of placesByName(products)) {
    const product = products[place]
    if (!product) continue
    const foundAt = product.name.toLowerCase().indexOf(query)
    if (foundAt === 0) beginning.push(product)
    else if (foundAt > 0 || product.barcode.toLowerCase().includes(query)) containing.push(product)
  }
  return beginning.concat(containing)
}

export function productsOfCategory(products: readonly ProductRecord[], category: string): readonly ProductRecord[] {
  if (category === ALL_CATEGORIES) return products
  const wanted = category.toLowerCase()
  return products.filter((product) => product.category.toLowerCase() === wanted)
}

/** Collating thousands of names takes longer than all the rest of a search, so it waits until a name has changed. */
function placesByName(products: readonly ProductRecord[]): number[] {
  const { names: known } = alphabet
  if (known.length !== products.length || products.some(({ name }, place) => name !== known[place])) {
    const names = products.map(({ name }) => name)
    alphabet = { names, places: [...names.keys()].sort((a, b) => compareNames(names[a], names[b])) }
  }
  return alphabet.places
}
