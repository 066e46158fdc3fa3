import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { attributes } from '../../markup/attributes.js'
import { type Content, searchField, selectField } from '../../markup/controls.js'
import type { OwnerRenderAction } from '../frame/actions.js'
import { onChange, onInput } from '../ui/controls.js'

/** One screen of the page; `frame/sections.ts` says where it belongs. */
export function section(id: string, body: SafeHtml): SafeHtml {
  return safeHtml`<section id="${id}" class="stack hidden">${body}</section>`
}

/** The search and the choices above a list. Their labels are read out, not shown. */
export function listFilters(...controls: SafeHtml[]): SafeHtml {
  return safeHtml`<div class="list-filters">${controls}</div>`
}

export function listSearch(id: string, placeholder: string, redraw: OwnerRenderAction): SafeHtml {
  return searchField({ id, label: placeholder, placeholder, ...onInput(redraw) })
}

/** `texts` by their values; the first is chosen. */
export function listChoice(
  id: string,
  label: string,
  redraw: OwnerRenderAction,
  texts: Readonly<Record<string, string>>,
): SafeHtml {
  const choices = Object.entries(texts).map(([value, text]) => ({ value, text }))
  return selectField({ id, label, choices, ...onChange(redraw) })
}

/** What a list shows, with its count at the right. */
export function listCaption(text: Content, count: SafeHtml | '' = ''): SafeHtml {
  return safeHtml`<p class="list-caption"><span>${text}</span>${count}</p>`
}

interface TileText {
  id?: string
  text: string
}

/** One of the three sums above a list, with a badge beside its caption. */
export function taggedTile(
  caption: string,
  tag: SafeHtml,
  { figure, foot }: { figure: TileText; foot: TileText },
): SafeHtml {
  return safeHtml`<div class="stat">
    <span>${caption} ${tag}</span><output${attributes({ id: figure.id })}>${figure.text}</output>
    <small${attributes({ id: foot.id })}>${foot.text}</small>
  </div>`
}
