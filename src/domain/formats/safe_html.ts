const MAKER_KEY = Symbol('SafeHtml')

// Membership, not the shape, makes a fragment: data from outside can have an `html` field too.
const fragments = new WeakSet<object>()

/** Markup that is safe to insert. */
export class SafeHtml {
  readonly html: string

  constructor(html: string, key: symbol) {
    if (key !== MAKER_KEY) throw new Error('SafeHtml hanya dapat dibuat melalui safeHtml`...` atau rawHtml(...).')
    this.html = html
    fragments.add(this)
  }

  toString(): string {
    return this.html
  }
}

/** Escapes every value that isn't a fragment. `false` and `0` are printed: write `cond ? part : ''`, not `cond && part`. */
export function safeHtml(strings: TemplateStringsArray, ...values: unknown[]): SafeHtml {
  if (!isTemplate(strings)) throw new TypeError('safeHtml harus dipanggil sebagai tagged template literal.')
  let html = strings[0] ?? ''
  for (let i = 0; i < values.length; i++) html += toHtmlFragment(values[i]) + (strings[i + 1] ?? '')
  return new SafeHtml(html, MAKER_KEY)
}

/** Only for markup that the program itself wrote. */
export function rawHtml(markup: string | null | undefined): SafeHtml {
  return new SafeHtml(markup ?? '', MAKER_KEY)
}

export function joinSafeHtml(list: readonly unknown[], separator: SafeHtml | string = ''): SafeHtml {
  return new SafeHtml(list.map(toHtmlFragment).join(toHtmlFragment(separator)), MAKER_KEY)
}

export function renderSafeHtml(element: Element | null | undefined, fragment: SafeHtml): void {
  if (!element) return
  if (!isSafeHtml(fragment)) throw new TypeError('renderSafeHtml hanya menerima objek SafeHtml.')
  element.innerHTML = fragment.html
}

// A plain list of texts would pass for the literal parts, and its texts for markup; only a template has `raw`.
function isTemplate(strings: unknown): boolean {
  return Array.isArray(strings) && 'raw' in strings
}

function isSafeHtml(value: object): value is SafeHtml {
  return fragments.has(value)
}

function toHtmlFragment(value: unknown): string {
  if (typeof value === 'object' && value !== null) {
    if (isSafeHtml(value)) return value.html
    if (Array.isArray(value)) return value.map(toHtmlFragment).join('')
  }
  return escapeHtml(value)
}

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
  '`': '&#96;',
}

function escapeHtml(value: unknown): string {
  const text = String(value ?? '')
  // Most values have nothing to escape, and a test is quicker than a replacement.
  return /[&<>"'`]/.test(text) ? text.replace(/[&<>"'`]/g, (character) => ESCAPES[character] ?? '') : text
}
