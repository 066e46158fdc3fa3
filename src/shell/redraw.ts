import { renderSafeHtml, type SafeHtml } from '../domain/index.js'

/** The markup that each child of a list was last drawn from. */
const drawnFrom = new WeakMap<Element, string>()

/** Stops the drawing of a list that isn't complete yet. */
const growing = new WeakMap<Element, () => void>()

/** More than any screen shows. */
const ROWS_AT_FIRST = 40
const ROWS_AT_ONCE = 100

/**
 * As `renderInto`, but the elements that are there stay and only what differs is changed: a press that has begun ends
 * in its click, and the focus, the caret and the scroll position are kept.
 */
export function redrawInPlace(container: Element, fragment: SafeHtml): void {
  alignChildren(container, parse(fragment))
}

/** Redraws a list of one element a row in place; a row whose markup hasn't changed costs nothing. */
export function redrawRows(list: Element, rows: readonly SafeHtml[]): void {
  for (const [index, row] of rows.entries()) {
    const shown = list.children[index]
    if (shown && drawnFrom.get(shown) === row.html) continue
    const fresh = parse(row).firstElementChild
    if (fresh) drawnFrom.set(shown ? align(shown, fresh) : list.appendChild(fresh), row.html)
  }
  while (list.children.length > rows.length) list.lastElementChild?.remove()
}

/**
 * For a list without a limit: its head is there at once, as far as the item that must not be missing, and the page answers
 * keys while the rest follows. In a closed tab, that waits until somebody opens it.
 */
export function drawInPortions<Item>(
  list: Element,
  items: readonly Item[],
  markup: (portion: readonly Item[]) => SafeHtml,
  neededIndex = 0,
): void {
  const draw = (start: number, end: number) => {
    list.append(parse(markup(items.slice(start, end))))
    if (end < items.length)
      growing.set(
        list,
        whenSeen(list, () => draw(end, end + ROWS_AT_ONCE)),
      )
  }
  growing.get(list)?.()
  list.toggleAttribute('data-long', items.length > ROWS_AT_FIRST)
  list.replaceChildren()
  draw(0, neededIndex + ROWS_AT_FIRST)
}

/**
 * `drawInPortions` for the options of a select. Each that joins it makes the browser style all of them anew, so the rest
 * joins it as one.
 */
export function drawOptions<Item>(
  select: Element,
  items: readonly Item[],
  markup: (portion: readonly Item[]) => SafeHtml,
  neededIndex: number,
): void {
  const head = neededIndex + ROWS_AT_FIRST
  const rest = document.createDocumentFragment()
  const drawFrom = (start: number) => {
    if (start >= items.length) return select.append(rest)
    const timer = setTimeout(() => {
      rest.append(parse(markup(items.slice(start, start + ROWS_AT_ONCE))))
      drawFrom(start + ROWS_AT_ONCE)
    })
    growing.set(select, () => clearTimeout(timer))
  }
  growing.get(select)?.()
  select.replaceChildren(parse(markup(items.slice(0, head))))
  drawFrom(head)
}

function whenSeen(element: Element, work: () => void): () => void {
  const observer = new IntersectionObserver((looks) => {
    if (!looks.some(({ isIntersecting }) => isIntersecting)) return
    observer.disconnect()
    work()
  })
  observer.observe(element)
  return () => observer.disconnect()
}

function parse(fragment: SafeHtml): DocumentFragment {
  const template = document.createElement('template')
  renderSafeHtml(template, fragment)
  return template.content
}

function alignChildren(shown: Node, fresh: Node): void {
  const [before, wanted] = [[...shown.childNodes], [...fresh.childNodes]]
  for (const [index, node] of wanted.entries()) {
    const old = before[index]
    if (!old) shown.appendChild(node)
    else if (old instanceof Element && node instanceof Element) align(old, node)
    else if (!old.isEqualNode(node)) old.replaceWith(node)
  }
  for (const old of before.slice(wanted.length)) old.remove()
}

/** Answers the one of the two that is in the page afterwards. */
function align(shown: Element, fresh: Element): Element {
  if (shown.isEqualNode(fresh)) return shown
  if (shown.localName !== fresh.localName || shown.id !== fresh.id) {
    shown.replaceWith(fresh)
    return fresh
  }
  const showField = fieldUpdate(shown, fresh)
  for (const name of shown.getAttributeNames()) if (!fresh.hasAttribute(name)) shown.removeAttribute(name)
  for (const { name, value } of fresh.attributes)
    if (shown.getAttribute(name) !== value) shown.setAttribute(name, value)
  alignChildren(shown, fresh)
  showField?.()
  return shown
}

/** A field that was touched no longer follows its attributes. What is being typed stays unless its value has changed. */
function fieldUpdate(shown: Element, fresh: Element): (() => void) | undefined {
  if (shown instanceof HTMLSelectElement && fresh instanceof HTMLSelectElement) {
    const { value } = fresh
    return () => Object.assign(shown, { value })
  }
  if (!(shown instanceof HTMLInputElement && fresh instanceof HTMLInputElement)) return undefined
  const { value, checked, type } = fresh
  if (type === 'checkbox') return () => Object.assign(shown, { checked })
  if (shown.defaultValue === value) return undefined
  return () => {
    shown.value = value
    // What is typed next takes the place of the new value, and doesn't lengthen it.
    if (shown === document.activeElement) shown.select()
  }
}
