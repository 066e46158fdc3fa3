import { joinSafeHtml, type SafeHtml, safeHtml } from '../domain/index.js'
import type { Tone } from '../shell/page_elements.js'
import { attributes, type ControlAttributes, classes, controlAttributes } from './attributes.js'
import type { Content } from './controls.js'
import { type IconName, icon } from './icons.js'

export type { Tone }

export interface PieceOptions {
  id?: string
  tone?: Tone
  hidden?: boolean
}

export function badge(text: Content, options: PieceOptions = {}): SafeHtml {
  return safeHtml`<span${pieceAttributes('badge', options)}>${text}</span>`
}

export function notice(text: Content, options: PieceOptions & { icon?: IconName } = {}): SafeHtml {
  const { icon: name = 'info' } = options
  return safeHtml`<div${pieceAttributes('notice', options)}>${icon(name)}<div>${text}</div></div>`
}

/** One line that code writes as a whole and shows when there is something to say. */
export function message(id: string, tone: Tone = 'bad'): SafeHtml {
  return safeHtml`<p role="alert"${pieceAttributes('notice', { id, tone, hidden: true })}></p>`
}

/** A label and its figure on one line; the figure keeps its place when it changes. `id` is the figure's. */
export function figureRow(
  label: Content,
  figure: Content,
  options: PieceOptions & { strong?: boolean; rowId?: string } = {},
): SafeHtml {
  const { id, tone, strong, rowId, hidden } = options
  const look = attributes({ id: rowId, class: classes('row', hidden && 'hidden') })
  return safeHtml`<div${look}${attributes({ 'data-strong': strong, 'data-tone': tone })}>
    <span>${label}</span><output${attributes({ id })}>${figure}</output>
  </div>`
}

export function statTile(caption: Content, figure: Content, options: PieceOptions & { foot?: Content } = {}): SafeHtml {
  const { id, tone, foot } = options
  return safeHtml`<div class="stat"${attributes({ 'data-tone': tone })}>
    <span>${caption}</span><output${attributes({ id })}>${figure}</output>${foot ? safeHtml`<small>${foot}</small>` : ''}
  </div>`
}

/** The caption of a column of figures; it stands at the right, like the cells below it that carry `data-figure`. */
interface FigureCaption<Text extends Content> {
  figure: Text
}

export type TextCaption = string | FigureCaption<string>

export function figureCaption<Text extends Content>(figure: Text): FigureCaption<Text> {
  return { figure }
}

/** A table whose rows are drawn later into its body. On a phone each row is a card, its cells under their captions. */
export function tableFrame(captions: readonly TextCaption[], bodyId: string, emptyText = ''): SafeHtml {
  const texts = captions.map((caption) => (typeof caption === 'string' ? caption : caption.figure))
  const empty = emptyText ? safeHtml`<tr><td colspan="${captions.length}">${emptyText}</td></tr>` : ''
  return safeHtml`<div class="table-scroll"><table class="table"${cardsOnPhone(texts)}>
    ${tableHead(captions)}<tbody id="${bodyId}">${empty}</tbody>
  </table></div>`
}

/** A table that its screen's styles fold for a phone. */
export function plainTableFrame(captions: readonly (Content | FigureCaption<Content>)[], bodyId: string): SafeHtml {
  return safeHtml`<div class="table-scroll"><table class="table">
    ${tableHead(captions)}<tbody id="${bodyId}"></tbody>
  </table></div>`
}

/** Hands a table's captions to the styles, so that no row has to repeat them. */
export function cardsOnPhone(captions: readonly string[]): SafeHtml {
  const style = captions.map((text, index) => `--caption-${index + 1}: ${JSON.stringify(text)}`).join('; ')
  return attributes({ 'data-cards': true, style })
}

function tableHead(captions: readonly (Content | FigureCaption<Content>)[]): SafeHtml {
  const cells = captions.map((caption) =>
    typeof caption === 'object' && 'figure' in caption
      ? safeHtml`<th scope="col"><span data-figure>${caption.figure}</span></th>`
      : safeHtml`<th scope="col">${caption}</th>`,
  )
  return safeHtml`<thead><tr>${joinSafeHtml(cells)}</tr></thead>`
}

export interface ItemOptions extends Omit<ControlAttributes, 'title'> {
  /** A drawn picture or an icon at the left. */
  picture?: SafeHtml
  title: Content
  lines?: readonly Content[]
  figure?: Content
  figureNote?: Content
  actions?: SafeHtml
}

/** One entry of a list: a picture, two lines, a figure and what can be done with it. */
export function item(options: ItemOptions): SafeHtml {
  const { picture, title, lines = [], figure, figureNote, actions, ...control } = options
  return safeHtml`<article${controlAttributes({ ...control, class: classes('item', control.class) })}>
    ${picture ? safeHtml`<span class="item-picture">${picture}</span>` : ''}
    <div class="item-text"><strong>${title}</strong>${lines.map((line) => safeHtml`<small>${line}</small>`)}</div>
    ${figure === undefined ? '' : safeHtml`<div class="item-figure"><output>${figure}</output>${figureNote ? safeHtml`<small>${figureNote}</small>` : ''}</div>`}
    ${actions ? safeHtml`<div class="item-actions">${actions}</div>` : ''}
  </article>`
}

export function emptyState(
  title: Content,
  hint: Content = '',
  options: { icon?: IconName; action?: SafeHtml } = {},
): SafeHtml {
  const { icon: name = 'package-open', action } = options
  return safeHtml`<div class="empty">${icon(name)}<strong>${title}</strong>${hint ? safeHtml`<p>${hint}</p>` : ''}${action ?? ''}</div>`
}

export function card(body: SafeHtml, options: ControlAttributes & { heading?: Content } = {}): SafeHtml {
  const { heading, ...control } = options
  const hooks = controlAttributes({ ...control, class: classes('card', control.class) })
  return safeHtml`<section${hooks}>${heading ? safeHtml`<h3>${heading}</h3>` : ''}${body}</section>`
}

function pieceAttributes(look: string, { id, tone = 'plain', hidden }: PieceOptions): SafeHtml {
  return attributes({ class: classes(look, hidden && 'hidden'), id, 'data-tone': tone })
}
