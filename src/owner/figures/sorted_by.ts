/* Stable sorts in which each key is worked out once: a month of movements is some twenty thousand rows. */

type KeyOf<Item> = ((item: Item) => number) | ((item: Item) => string)

export function ascendingBy<Item>(list: readonly Item[], keyOf: KeyOf<Item>): Item[] {
  return sortedBy(list, keyOf, 1)
}

export function descendingBy<Item>(list: readonly Item[], keyOf: KeyOf<Item>): Item[] {
  return sortedBy(list, keyOf, -1)
}

function sortedBy<Item>(list: readonly Item[], keyOf: KeyOf<Item>, direction: 1 | -1): Item[] {
  return list
    .map((item) => ({ item, key: keyOf(item) }))
    .sort((a, b) => (a.key === b.key ? 0 : a.key < b.key ? -direction : direction))
    .map(({ item }) => item)
}
