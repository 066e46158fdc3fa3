import { type SafeHtml, safeHtml } from '../domain/index.js'
import { attributes, type ControlAttributes } from './attributes.js'
import { button, group } from './controls.js'

/** How many further rows a button asks for. */
export type MoreRows = number | 'all'

export interface Page<Row> {
  rows: readonly Row[]
  total: number
  /** The rows that are not drawn. */
  rest: number
  step: number
}

/** How much of one long list is drawn: a first step, and more as the user asks. */
export class Paging {
  readonly #step: number
  #shownFor = ''
  limit: number

  constructor(step = 40) {
    this.#step = step
    this.limit = step
  }

  /** For a new search, filter or opening. */
  reset(): void {
    this.limit = this.#step
  }

  /** For a list that is drawn by one function whatever has changed: hand in its search and its filters. */
  resetWhenChanged(...choices: string[]): void {
    if (this.#shownFor !== choices.join('|')) this.reset()
    this.#shownFor = choices.join('|')
  }

  /** Anything but a positive number or "all" adds one step. */
  showMore(more: MoreRows = this.#step): void {
    if (more === 'all') this.limit = Number.MAX_SAFE_INTEGER
    else this.limit += more >= 1 ? Math.floor(more) : this.#step
  }

  pageOf<Row>(list: readonly Row[]): Page<Row> {
    const rows = list.slice(0, this.limit)
    return { rows, total: list.length, rest: list.length - rows.length, step: this.#step }
  }
}

export interface PagingOptions {
  id?: string
  /** The action and the data of the button that asks for so many more rows. */
  control: (more: MoreRows) => ControlAttributes
  /** What the rows are, by default "produk". */
  noun?: string
  /** By default "Menampilkan 40 dari 95 produk (55 lainnya)". */
  summary?: string
  /** By default "Muat 40 Lagi". */
  moreText?: string
  /** By default "Tampilkan Semua (55)", which counts the rest. */
  allText?: string
}

/** What follows the drawn rows of a list; nothing once all are drawn. */
export function pagingFooter({ rows, total, rest, step }: Page<unknown>, options: PagingOptions): SafeHtml {
  if (rest === 0) return safeHtml``
  const {
    id,
    control,
    noun = 'produk',
    summary = `Menampilkan ${rows.length} dari ${total} ${noun} (${rest} lainnya)`,
    moreText = `Muat ${step} Lagi`,
    allText = `Tampilkan Semua (${rest})`,
  } = options
  return safeHtml`<div class="load-more"${attributes({ id })}>
    <p>${summary}</p>${group(button(moreText, control(step)), button(allText, control('all')))}
  </div>`
}

/** The paging footer as the last row of a table. */
export function pagingRow(page: Page<unknown>, columns: number, { id, ...options }: PagingOptions): SafeHtml {
  if (page.rest === 0) return safeHtml``
  return safeHtml`<tr${attributes({ id })}><td colspan="${columns}">${pagingFooter(page, options)}</td></tr>`
}
