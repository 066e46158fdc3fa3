import { isInPhone } from '../../domain/index.js'
import { readText, type Target } from '../../shell/page_elements.js'

export function readSearch(field: Target): string {
  return readText(field).toLowerCase()
}

/** The items with the search in one of their texts or in their phone number; all of them while nothing is typed. */
export function matching<Item>(
  list: readonly Item[],
  search: string,
  textsOf: (item: Item) => readonly (string | undefined)[],
  phoneOf?: (item: Item) => string | undefined,
): readonly Item[] {
  if (search === '') return list
  return list.filter(
    (item) => textsOf(item).some((text) => text?.toLowerCase().includes(search)) || isInPhone(search, phoneOf?.(item)),
  )
}
