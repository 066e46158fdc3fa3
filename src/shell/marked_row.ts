import { optional } from './page_elements.js'

/* A list of search results that the arrow keys of its search field go through, with a mark on what Enter will take. */

/** Attributes for the search field of a list: a screen reader then tells which row is marked. */
export function tellsMarkOf(list: string) {
  return { 'aria-controls': list, 'aria-activedescendant': `${list}-marked` }
}

export function markedRow(list: Element | null): HTMLElement | undefined {
  return list?.querySelector<HTMLElement>('[data-product-id][aria-current]') ?? undefined
}

/** The mark stays with its product, where a redraw moves the rows or comes between two keys. */
export function keepMark(list: Element, redraw: () => void): void {
  const marked = markedRow(list)?.dataset.productId
  redraw()
  if (marked !== undefined)
    mark(
      list,
      rowsOf(list).find(({ dataset }) => dataset.productId === marked),
    )
}

/** Marks the next row in the direction of the step, or the first one. */
export function moveMark(list: Element | null, step: number): void {
  const rows = rowsOf(list)
  const marked = markedRow(list)
  const next = marked ? rows[rows.indexOf(marked) + step] : rows[0]
  if (!list || !next) return
  mark(list, next)
  next.scrollIntoView({ block: 'nearest' })
}

/** The arrow keys of a search move the mark. True for an arrow. */
export function moveMarkByKey(list: Element | null, key: string): boolean {
  const step = { ArrowDown: 1, ArrowUp: -1 }[key]
  if (step) moveMark(list, step)
  return step !== undefined
}

/** For each input: until the list follows it, the mark is that of the former text. On-screen keyboards name no keys. */
export function dropMark(list: Element | null): void {
  if (list) mark(list, undefined)
}

/** For a list whose rows are buttons: Enter in its dialog marks the first one, and presses the one that is marked. */
export function pressRowsByKey(dialog: HTMLElement, list: HTMLElement): void {
  dialog.addEventListener('keydown', (event) => {
    const { key, target, repeat } = event
    const isEnter = key === 'Enter' && !(target instanceof HTMLButtonElement)
    if (!moveMarkByKey(list, key) && !isEnter) return
    event.preventDefault()
    if (!isEnter || repeat) return
    const marked = markedRow(list)
    if (!marked) return moveMark(list, 1)
    marked.click()
    // What is typed next is a new search, and doesn't lengthen this one.
    if (target instanceof HTMLInputElement) target.select()
  })
}

function mark(list: Element, row: HTMLElement | undefined): void {
  const id = tellsMarkOf(list.id)['aria-activedescendant']
  markedRow(list)?.removeAttribute('aria-current')
  optional(id)?.removeAttribute('id')
  if (!row) return
  row.ariaCurrent = 'true'
  // The button says what Enter does, and a row without one is read as a whole.
  const spoken = row.querySelector('button') ?? row
  spoken.id = id
}

function rowsOf(list: Element | null): HTMLElement[] {
  return [...(list?.querySelectorAll<HTMLElement>('[data-product-id]') ?? [])]
}
