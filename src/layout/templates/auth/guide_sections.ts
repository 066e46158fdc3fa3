/*
 * Turns the guide table into accordion markup at load, one fold per section with its items inside.
 * The position of a section in the table yields its number, its ids and whether it starts open,
 * while its category goes to a data attribute for filtering.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { controlAttributes } from '../../../markup/attributes.js'
import { GUIDE_SECTIONS, type GuideItem, type GuideSection } from './guide_content.js'

/**
 * Works above the definition because guideSection is a hoisted function declaration; as a const
 * arrow function it would throw here at load.
 */
export const guideSections = safeHtml`${GUIDE_SECTIONS.map(guideSection)}`

function guideItem({ title, key, text }: GuideItem): SafeHtml {
  return safeHtml`<article class="guide-item">
    <h3>${title}${key ? safeHtml` <kbd>${key}</kbd>` : ''}</h3><p>${text}</p>
  </article>`
}

function guideSection({ category, title, summary, items }: GuideSection, index: number): SafeHtml {
  // Ties three places together: the guide-id of the toggle, the id of the panel, and the id of the
  // arrow, which adds -arrow. Index 0 gives guide-content-1.
  const id = `guide-content-${index + 1}`
  const toggle = controlAttributes({ class: 'fold-toggle', click: 'toggle-guide-accordion', data: { 'guide-id': id } })
  return safeHtml`<section class="guide-accordion-section fold" data-category="${category}">
    <button type="button"${toggle}>
      <span class="guide-number">0${index + 1}</span>
      <span class="item-text"><strong>${title}</strong><small>${summary}</small></span>
      <span id="${id}-arrow" class="guide-accordion-arrow" aria-hidden="true">▾</span>
    </button>
    <div id="${id}" class="guide-accordion-content${index === 0 ? '' : ' hidden'}">${items.map(guideItem)}</div>
  </section>`
}
