/*
 * Builds the parts of a SQL statement from the parameters of a query string: columns, conflict
 * key, conditions, order and page. Filter values and page numbers go through bind, which stores
 * them in values and writes a numbered placeholder, so the text and values of one Query belong
 * together. Columns, operators and order words that are not known end in an ApiError with status
 * 400.
 */
import { ApiError } from './api_error.js'
import type { Table } from './catalogue.js'

const COMPARISONS = new Map([
  ['eq', '='],
  ['neq', '<>'],
  ['gt', '>'],
  ['gte', '>='],
  ['lt', '<'],
  ['lte', '<='],
])
const PATTERNS = new Set(['like', 'ilike'])
const STATES = new Set(['null', 'true', 'false'])
const ORDER_WORDS = new Map([
  ['asc', 'asc'],
  ['desc', 'desc'],
  ['nullsfirst', 'nulls first'],
  ['nullslast', 'nulls last'],
])
const NO_FILTERS = new Set(['select', 'order', 'limit', 'offset', 'on_conflict', 'or'])

/**
 * The clauses that a query string asks for. Names come from the catalogue, words from the tables above and values
 * become bound parameters, so nothing of a request is ever written into a statement.
 */
export class Query {
  readonly values: string[] = []

  constructor(
    private readonly table: Table,
    private readonly parameters: URLSearchParams,
  ) {}

  bind(value: string): string {
    // push returns the new length, so the first value becomes $1 and the second $2. Calling where
    // or page again would bind the same values a second time.
    return `$${this.values.push(value)}`
  }

  get columns(): string {
    const names = this.parameters.get('select') ?? '*'
    return (names.trim() === '*' ? this.table.everyColumn : this.names(names)).join(', ')
  }

  get conflictKey(): string[] {
    const names = this.parameters.get('on_conflict')
    return names ? this.names(names) : this.table.key
  }

  where(): string {
    // A name may come more than once: price=gte.3000&price=lt.19000 gives two conditions, joined
    // by and.
    const filters = [...this.parameters].filter(([name]) => !NO_FILTERS.has(name))
    const conditions = [
      ...filters.map(([name, filter]) => this.condition(name, ...cut(filter))),
      ...this.parameters.getAll('or').map((group) => this.alternatives(group)),
    ]
    return conditions.length > 0 ? `where ${conditions.join(' and ')}` : ''
  }

  get order(): string {
    const terms = splitList(this.parameters.get('order') ?? '')
    return terms.length > 0 ? `order by ${terms.map((term) => this.orderTerm(term)).join(', ')}` : ''
  }

  page(): string {
    const given = ['limit', 'offset'].filter((name) => this.parameters.has(name))
    return given.map((name) => `${name} ${this.bind(this.parameters.get(name) ?? '')}`).join(' ')
  }

  private names(list: string): string[] {
    return list.split(',').map((name) => this.table.column(name.trim()))
  }

  private condition(name: string, operator: string, value: string): string {
    const column = this.table.column(name)
    const comparison = COMPARISONS.get(operator)
    if (comparison) return `${column} ${comparison} ${this.bind(value)}`
    // The cast lets a pattern test a column that is not text. Clients write * for any run of
    // characters, so P* is bound as P%.
    if (PATTERNS.has(operator)) return `${column}::text ${operator} ${this.bind(value.replaceAll('*', '%'))}`
    // SQL takes no bound parameter after is, so the word itself is written out, and only if STATES
    // has it.
    if (operator === 'is' && STATES.has(value)) return `${column} is ${value}`
    if (operator === 'in' && /^\(.*\)$/s.test(value)) return this.membership(column, splitList(value.slice(1, -1)))
    throw new ApiError(400, 'PGRST100', `failed to parse filter (${operator}.${value})`)
  }

  private membership(column: string, values: string[]): string {
    // SQL refuses an empty list after in; false matches no row, which is what id=in.() asks for.
    return values.length > 0 ? `${column} in (${values.map((value) => this.bind(unquote(value))).join(', ')})` : 'false'
  }

  private alternatives(group: string): string {
    const filters = splitList(group.replace(/^\((.*)\)$/s, '$1'))
    if (filters.length === 0) throw new ApiError(400, 'PGRST100', `failed to parse logic tree (${group})`)
    const conditions = filters.map((filter) => {
      const [name, rest] = cut(filter)
      const [operator, value] = cut(rest)
      // Only values are unquoted here, after the split, so a quoted value may hold the commas that
      // separate alternatives.
      return this.condition(name, operator, unquote(value))
    })
    return `(${conditions.join(' or ')})`
  }

  private orderTerm(term: string): string {
    const [name = '', ...words] = term.trim().split('.')
    const sql = words.map((word) => ORDER_WORDS.get(word))
    if (sql.includes(undefined)) throw new ApiError(400, 'PGRST100', `failed to parse order (${term})`)
    return [this.table.column(name), ...sql].join(' ')
  }
}

/** Cuts a text in two at its first dot. */
function cut(text: string): [string, string] {
  const dot = text.indexOf('.')
  // Only the first dot counts: eq.1.5 gives eq and 1.5.
  return dot < 0 ? [text, ''] : [text.slice(0, dot), text.slice(dot + 1)]
}

/** Splits at the commas outside double quotes. */
function splitList(text: string): string[] {
  // A quoted part is taken whole, with its commas and escaped quotes, so Teh,"a, b" gives two
  // items. Empty text gives an empty list.
  return text.match(/(?:"(?:\\.|[^"\\])*"|[^,])+/gs) ?? []
}

function unquote(text: string): string {
  const quoted = /^"(.*)"$/s.exec(text)?.[1]
  return quoted === undefined ? text : quoted.replace(/\\(.)/gs, '$1')
}
