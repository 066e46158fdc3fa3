import { joinSafeHtml, type SafeHtml, safeHtml } from '../../domain/index.js'
import { type AttributeValue, type ControlAttributes, controlAttributes } from '../../markup/attributes.js'
import type { Content } from '../../markup/controls.js'
import { type Page, type PagingOptions, pagingFooter } from '../../markup/paging.js'
import type { Tone } from '../../shell/page_elements.js'
import type { OwnerAction } from '../frame/actions.js'
import { does } from './controls.js'

/* The one form of the page's lists: a table to a screen reader, and to the eye a card for each row. */

/** A longer part of a line would break anyway, and flows on like any text. */
const LONGEST_PART = 24

export function cardTable(bodyId: string, captions: readonly string[], firstText: string): SafeHtml {
  return safeHtml`<table class="card-table">
    <thead class="visually-hidden"><tr>${captions.map((caption) => safeHtml`<th scope="col">${caption}</th>`)}</tr></thead>
    <tbody id="${bodyId}">${emptyRow(firstText)}</tbody>
  </table>`
}

export interface CardRow extends Omit<ControlAttributes, 'title'> {
  title: Content
  /** Quiet lines below the title. */
  lines?: readonly Content[]
  /** What leads the card, at its right: an amount or a badge. */
  figure: Content
  /** Badges or a quiet line below the figure. */
  figureNote?: Content
  /** Further lines: below on a phone, between title and figure where there is room. */
  details?: readonly Content[]
  /** A link or a button at the end of the details. */
  action?: SafeHtml
}

export function cardRow(row: CardRow): SafeHtml {
  const { title, lines = [], figure, figureNote, details = [], action, ...control } = row
  return safeHtml`<tr${controlAttributes(control)}>
    <td class="card-title"><strong>${title}</strong>${lines.map((line) => safeHtml`<small>${line}</small>`)}</td>
    <td class="card-figure"><output>${figure}</output>${figureNote ? safeHtml`<small>${figureNote}</small>` : ''}</td>
    <td class="card-details"><div>${details.map((detail) => safeHtml`<p>${detail}</p>`)}</div>${action ?? ''}</td>
  </tr>`
}

/** A few words or a figure in the colour of a state. */
export function toned(text: Content, tone: Tone): SafeHtml {
  return safeHtml`<b data-tone="${tone}">${text}</b>`
}

/** "Stok: 4 pcs · Terjual: 12 pcs", wrapping between the facts and never within one. */
export function facts(...parts: Content[]): SafeHtml {
  return safeHtml`<span class="facts">${parts.map((part) => safeHtml`<span>${part}</span> `)}</span>`
}

/** "TRX-1 · 2026-08-05 · Siti", without the parts that are empty. A date or a name isn't broken across lines. */
export function dotted(...parts: Content[]): SafeHtml {
  const filled = parts.filter((part) => part !== '')
  const draw = (part: Content, index: number) => {
    const text = safeHtml`${part}${index < filled.length - 1 ? ' ·' : ''}`
    return typeof part === 'string' && part.length > LONGEST_PART ? text : safeHtml`<span class="part">${text}</span>`
  }
  return joinSafeHtml(filled.map(draw), ' ')
}

/** A record's day and time as they were stored. */
export function when({ date, time }: { date: string; time: string }): string {
  return `${date || '-'} ${time}`.trim()
}

/** Three or four figures, each below its caption and in line with those of the other cards. */
export function figureGrid(...figures: [caption: string, figure: string, tone?: Tone][]): SafeHtml {
  const cells = figures.map(
    ([caption, figure, tone = 'plain']) => safeHtml`<span>${caption} ${toned(figure, tone)}</span>`,
  )
  return safeHtml`<span class="figure-grid">${cells}</span>`
}

/** The rows of a list, or the text that says why there are none. */
export function cardRows<Item>(
  list: readonly Item[],
  draw: (item: Item, index: number) => SafeHtml,
  emptyText: Content,
): SafeHtml {
  return list.length === 0 ? emptyRow(emptyText) : safeHtml`${list.map(draw)}`
}

/** The last row of a long list: how much is shown, and the buttons that ask for more. */
export function moreRow(
  page: Page<unknown>,
  action: OwnerAction,
  texts: Omit<PagingOptions, 'control'> = {},
  data: Readonly<Record<string, AttributeValue>> = {},
): SafeHtml {
  if (page.rest === 0) return safeHtml``
  const footer = pagingFooter(page, { ...texts, control: (more) => does(action, { ...data, 'load-more': more }) })
  return safeHtml`<tr><td class="card-wide">${footer}</td></tr>`
}

/** What has to be said about the rows below. */
export function noticeRow(text: string): SafeHtml {
  return safeHtml`<tr data-notice><td class="card-wide">${text}</td></tr>`
}

function emptyRow(text: Content): SafeHtml {
  return safeHtml`<tr><td class="card-wide" data-empty>${text}</td></tr>`
}
