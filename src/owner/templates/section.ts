import { type SafeHtml, safeHtml } from '../../domain/index.js'

/** One screen of the page; `frame/sections.ts` says where it belongs. */
export function section(id: string, body: SafeHtml): SafeHtml {
  return safeHtml`<section id="${id}" class="stack hidden">${body}</section>`
}

/** The search and the choices above a list. Their labels are read out, not shown. */
export function listFilters(...controls: SafeHtml[]): SafeHtml {
  return safeHtml`<div class="list-filters">${controls}</div>`
}

/** What a list shows, with its count at the right. */
export function listCaption(text: string, count: SafeHtml | '' = ''): SafeHtml {
  return safeHtml`<p class="list-caption"><span>${text}</span>${count}</p>`
}
