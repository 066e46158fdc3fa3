/** Answers a function that undoes every later change. The nodes stay the same ones, and so keep their listeners. */
export function rememberMarkup(root: Element): () => void {
  const elements = [root, ...root.querySelectorAll('*')]
  // Elements come before fields, because a select takes a value only once the option that holds it
  // is back among its children.
  const restorers = [...elements.map(rememberElement), ...elements.flatMap(rememberField)]
  return () => {
    for (const restore of restorers) restore()
  }
}

function rememberElement(element: Element): () => void {
  // A copy, as `childNodes` is live and would follow the changes that are to be undone.
  const children = [...element.childNodes]
  const attributes = new Map(element.getAttributeNames().map((name) => [name, element.getAttribute(name) ?? '']))
  return () => {
    const { childNodes } = element
    const isSame = childNodes.length === children.length && children.every((child, at) => child === childNodes[at])
    // Skipped when nothing moved: taking nodes out and putting them in again would cost a field
    // its focus and a list its scroll position.
    if (!isSame) element.replaceChildren(...children)
    for (const name of element.getAttributeNames()) if (!attributes.has(name)) element.removeAttribute(name)
    for (const [name, value] of attributes) if (element.getAttribute(name) !== value) element.setAttribute(name, value)
  }
}

/** What is typed or ticked stands in no attribute. */
function rememberField(element: Element): (() => void)[] {
  if (element instanceof HTMLInputElement) return [keep(element, 'value'), keep(element, 'checked')]
  return element instanceof HTMLTextAreaElement || element instanceof HTMLSelectElement ? [keep(element, 'value')] : []
}

/**
 * Reads the property now and writes it back later, only if it differs.
 */
function keep<Field>(field: Field, name: keyof Field): () => void {
  const value = field[name]
  return () => {
    if (field[name] !== value) field[name] = value
  }
}
