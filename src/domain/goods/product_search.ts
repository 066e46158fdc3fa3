import { compareNames } from '../base/compare_names.js'
import { isInBarcodes } from './product_codes.js'
import type { ProductRecord } from './product_record.js'

interface Entry {
  place: number
  lowerName: string
}

/** The names that were last put in order, and in that order each one's place and lower case. */
let alphabet: { names: string[]; entries: Entry[] } = { names: [], entries: [] }

/** By name, and those whose name begins with the text before those that only contain it or have it in another field. */
export function searchProducts(products: readonly ProductRecord[], text: string, alsoIn?: 'category'): ProductRecord[] {
  const query = text.trim().toLowerCase()
  const beginning: ProductRecord[] = []
  const containing: ProductRecord[] = []
  for (const { place, lowerName } of entriesByName(products)) {
    const product = products[place]
    if (!product) continue
    const foundAt = lowerName.indexOf(query)
    if (foundAt === 0) beginning.push(product)
    else if (foundAt > 0 || isInBarcodes(product, query) || (alsoIn && product[alsoIn].toLowerCase().includes(query)))
      containing.push(product)
  }
  return beginning.concat(containing)
}

/** Collating thousands of names takes longer than all the rest of a search, so it waits until a name has changed. */
function entriesByName(products: readonly ProductRecord[]): Entry[] {
  const { names: known } = alphabet
  if (known.length !== products.length || products.some(({ name }, place) => name !== known[place])) {
    const names = products.map(({ name }) => name)
    const entries = names.map((name, place) => ({ place, lowerName: name.toLowerCase() }))
    alphabet = { names, entries: entries.sort((a, b) => compareNames(names[a.place], names[b.place])) }
  }
  return alphabet.entries
}
