import { isNamedBy, type ProductRecord } from '../../domain/index.js'

export const MAX_FAVOURITES = 4

/**
 * The favourites in the order of the catalogue; while none of them is on sale, its first products. A new product leads the
 * list until the next start, which reads it by the ids, and must not move the buttons meanwhile.
 */
export function chooseQuickProducts(products: readonly ProductRecord[], ids: readonly string[]): ProductRecord[] {
  const favourites = products.filter(({ id }) => ids.includes(id))
  const offered = favourites.length > 0 ? favourites : products
  return offered.toSorted((a, b) => (a.id < b.id ? -1 : 1)).slice(0, MAX_FAVOURITES)
}

/** What the picker offers: the matches of a search in lower case, else everything with the favourites first. */
export function listForPicker(
  products: readonly ProductRecord[],
  ids: readonly string[],
  query: string,
): ProductRecord[] {
  if (query) {
    return products.filter((product) => isNamedBy(product, query) || product.category.toLowerCase().includes(query))
  }
  return [...products.filter(({ id }) => ids.includes(id)), ...products.filter(({ id }) => !ids.includes(id))]
}
