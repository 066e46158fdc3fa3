import { type SafeHtml, safeHtml } from '../../domain/index.js'
import type { Content } from '../../markup/controls.js'
import { type MoreRows, Paging } from '../../markup/paging.js'
import { cardRows, moreRow } from './card_table.js'
import { renderRows } from './render_rows.js'

/* A history grows for years. Most shops see all of theirs at once; the others ask for the rest. */

const STEP = 100

export interface LongList<Item> {
  items: readonly Item[]
  draw: (item: Item, index: number) => SafeHtml
  /** What is counted: "Menampilkan 100 dari 240 mutasi". */
  noun: string
  empty: Content
  /** The search and the filters; when one changes, the list starts anew. */
  choices?: readonly string[]
  /** A row above the items. */
  lead?: SafeHtml | ''
}

const shown = new Map<string, { paging: Paging; redraw: () => void }>()

export function renderLongList<Item>(bodyId: string, list: LongList<Item>): void {
  const { items, draw, noun, empty, choices = [], lead = '' } = list
  const paging = shown.get(bodyId)?.paging ?? new Paging(STEP)
  shown.set(bodyId, { paging, redraw: () => renderLongList(bodyId, list) })
  paging.resetWhenChanged(...choices)

  const page = paging.pageOf(items)
  const more = moreRow(page, 'load-more-rows', { noun }, { list: bodyId })
  renderRows(bodyId, safeHtml`${lead}${cardRows(page.rows, draw, empty)}${more}`)
}

export function loadMoreRows(bodyId: string, more: MoreRows): void {
  const list = shown.get(bodyId)
  list?.paging.showMore(more)
  list?.redraw()
}
