/* Finds the literal ids that sources hand to the page functions, so that a test can look for them in a page. */

type Sources = Readonly<Record<string, string>>

const PAGE_IMPORT = /import \{([^}]+)\} from '[./\w]*\/(?:page_elements|overlays|dialog_openers)\.js'/g
/** A text in quotes, or a constant that may hold one. */
const LITERAL = String.raw`'[^'\n]+'|\b[A-Z][A-Z0-9_]*\b`
const FIRST_ARGUMENTS = new RegExp(String.raw`^\s*(${LITERAL})\s*(?:,\s*(${LITERAL})\s*(?:,|$)|,|$)`)
const LAST_ARGUMENT = new RegExp(String.raw`,\s*(${LITERAL})[\s,]*$`)
const KEYS = new RegExp(String.raw`[{,]\s*\[?(${LITERAL})\]?\s*:`, 'g')

/** Their first argument is no id that the page must have. */
const NOT_CHECKED = ['optional', 'registerMenuAction', 'openerFor']

/** One line for each id, radio group or tab that the sources ask for and the mounted page lacks. */
export function findMissingIds(sources: Sources): string[] {
  const isDrawn = (id: string) =>
    Object.values(sources).some((source) => source.includes(`id="${id}"`) || source.includes(`id: '${id}'`))
  return Object.entries(sources).flatMap(([file, source]) =>
    callsIn(source).flatMap(({ name, args }) => {
      const resolve = (literal = '') => textOf(literal, source)
      const missing =
        name === 'drawn'
          ? [resolve(FIRST_ARGUMENTS.exec(args)?.[1])].filter((id) => id && !isDrawn(id))
          : selectorsOf(name, args, resolve).filter((selector) => !document.querySelector(selector))
      return missing.map((wanted) => `${file}: ${name} asks for ${wanted}`)
    }),
  )
}

function selectorsOf(name: string, args: string, resolve: (literal?: string) => string): string[] {
  const byIds = (...literals: (string | undefined)[]) =>
    literals.flatMap((literal) => resolve(literal) || []).map((id) => `#${CSS.escape(id)}`)
  if (name === 'refuse' || name === 'warn') return byIds(LAST_ARGUMENT.exec(args)?.[1])
  if (name === 'writeFields') return byIds(...[...args.matchAll(KEYS)].map(([, key]) => key))

  const [, first, second] = FIRST_ARGUMENTS.exec(args) ?? []
  const [group, member] = [resolve(first), resolve(second)]
  if (!group) return []
  if (name.endsWith('Tab')) return [`[data-tabs="${group}"]${member && ` > [data-tab="${member}"]`}`]
  if (name.endsWith('Choice')) return [`[name="${group}"]${member && `[value="${member}"]`}`]
  return byIds(first)
}

function callsIn(source: string): { name: string; args: string }[] {
  const imported = [...source.matchAll(PAGE_IMPORT)].flatMap(([, names = '']) => names.match(/\b[a-z]\w+/g) ?? [])
  return [...source.matchAll(/(?<![.\w])(\w+)\(/g)].flatMap(({ 0: opening, 1: name = '', index }) =>
    imported.includes(name) && !NOT_CHECKED.includes(name)
      ? [{ name, args: untilClosed(source.slice(index + opening.length)) }]
      : [],
  )
}

function untilClosed(code: string): string {
  let depth = 1
  for (const { 0: token, index } of code.matchAll(/'[^'\n]*'|[()]/g)) {
    if (token === '(') depth++
    if (token === ')' && --depth === 0) return code.slice(0, index)
  }
  return code
}

/** Empty for what can't be read from this file alone. */
function textOf(literal: string, source: string): string {
  if (literal.startsWith("'")) return literal.slice(1, -1)
  return (literal && new RegExp(`const ${literal} = '([^']+)'`).exec(source)?.[1]) ?? ''
}
