/* A list of search results that the arrow keys of its search field go through. */

export function markedRow(list: Element | null): HTMLElement | undefined {
  return list?.querySelector<HTMLElement>('[data-product-id][aria-current]') ?? undefined
}

/** Marks the next row in the direction of the step, or the first one. */
export function moveMark(list: Element | null, step: number): void {
  const rows = [...(list?.querySelectorAll<HTMLElement>('[data-product-id]') ?? [])]
  const marked = markedRow(list)
  const next = marked ? rows[rows.indexOf(marked) + step] : rows[0]
  if (!next) return
  marked?.removeAttribute('aria-current')
  next.ariaCurrent = 'true'
  next.scrollIntoView({ block: 'nearest' })
}

/** How far an arrow key moves the mark; `undefined` for any other key. */
export function stepOf(key: string): number | undefined {
  return { ArrowDown: 1, ArrowUp: -1 }[key]
}
