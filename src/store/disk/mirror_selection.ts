import { isPlainObject } from '../../domain/index.js'

/** Everything the backend hasn't acknowledged, then other records in list order as long as the cap allows. */
export function selectCapped(list: readonly unknown[], cap: number, identity = 'id'): readonly unknown[] {
  if (list.length <= cap) return list
  const selected = new Map<string | number, unknown>()
  const select = (item: unknown, index: number) => {
    const id = isPlainObject(item) ? item[identity] : undefined
    const key = id === undefined || id === null || id === '' ? index : String(id)
    if (!selected.has(key)) selected.set(key, item)
  }
  for (const [index, item] of list.entries()) {
    if (item && !isSent(item)) select(item, index)
  }
  const limit = Math.max(cap, selected.size)
  for (const [index, item] of list.entries()) {
    if (selected.size >= limit) break
    if (item) select(item, index)
  }
  return [...selected.values()]
}

/**
 * The JSON of at most so many characters: the unsent records first, then others up to the cap, each in list order.
 * Only what fits is serialised, however long the list is. Who knows how many are unsent spares the search for more.
 */
export function boundedJson(
  list: readonly unknown[],
  cap: number,
  maxLength: number,
  unsentCount = list.length,
): string {
  const texts = new Map<unknown, string>()
  let length = 1
  const add = (record: unknown): boolean => {
    const text = JSON.stringify(record)
    // A product with a huge picture must not keep all the others out.
    if (text.length > maxLength / 2) return true
    length += text.length + 1
    if (length <= maxLength) texts.set(record, text)
    return length <= maxLength
  }
  let hasRoom = true
  for (let at = 0, missing = unsentCount; hasRoom && missing > 0 && at < list.length; at++) {
    if (!list[at] || isSent(list[at])) continue
    missing--
    hasRoom = add(list[at])
  }
  if (hasRoom) list.every((record) => (cap === 0 || texts.size < cap) && (!isSent(record) || add(record)))
  const records = texts.size === list.length ? list : [...texts.keys()]
  return `[${records.map((record) => texts.get(record)).join(',')}]`
}

/** Whether the backend has acknowledged the record. */
export function isSent(record: unknown): boolean {
  return isPlainObject(record) && record.synced === true
}
