import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { type AttributeValue, attributes, type ControlAttributes, controlAttributes } from '../../markup/attributes.js'
import { type Content, iconButton } from '../../markup/controls.js'
import type { OwnerAction, OwnerRenderAction } from '../frame/actions.js'

/* The owner page's events, as options for the controls of the kit: `button('Lihat', does('open-settings'))`. */

type Hooks = Required<Pick<ControlAttributes, 'data'>>

export function does(action: OwnerAction, data: Readonly<Record<string, AttributeValue>> = {}): Hooks {
  return { data: { 'owner-action': action, ...data } }
}

export function onInput(action: OwnerRenderAction): Hooks {
  return { data: { 'owner-input': action } }
}

export function onChange(action: OwnerRenderAction): Hooks {
  return { data: { 'owner-change': action } }
}

/** A few words that lead somewhere. */
export function moreLink(text: string, control: ControlAttributes): SafeHtml {
  return safeHtml`<button type="button"${controlAttributes({ ...control, class: 'more-link' })}>${text} ›</button>`
}

export interface Segment extends ControlAttributes {
  text: Content
}

export interface SegmentBarOptions {
  id: string
  /** Joined, for the few parts of a tab; loose pills, for many. */
  look: 'segments' | 'pills'
  label?: string
  hidden?: boolean
}

/** Buttons of which one is chosen, at first the first; `markChosen` moves the mark. */
export function segmentBar({ look, ...bar }: SegmentBarOptions, segments: readonly Segment[]): SafeHtml {
  const buttons = segments.map(({ text, ...control }, index) => {
    const state = attributes({ 'aria-selected': String(index === 0) })
    return safeHtml`<button type="button" role="tab"${state}${controlAttributes(control)}>${text}</button>`
  })
  return safeHtml`<div role="tablist"${controlAttributes({ ...bar, class: look })}>${buttons}</div>`
}

/** Of the buttons that carry `data-<name>`, chooses the one with this value. */
export function markChosen(name: string, value: string): void {
  for (const button of document.querySelectorAll(`[role="tab"][data-${name}]`)) {
    button.ariaSelected = String(button.getAttribute(`data-${name}`) === value)
  }
  // A link elsewhere may have chosen a pill that lies beyond the edge of a phone.
  requestAnimationFrame(() => {
    const pill = document.querySelector(`.pills > [data-${name}][aria-selected="true"]`)
    const { left = 0, right = 0 } = pill?.getBoundingClientRect() ?? {}
    if (left < 0 || right > innerWidth) pill?.parentElement?.scrollBy({ left: (left + right - innerWidth) / 2 })
  })
}

/** The kit's own ✕ names an action of the till, which nobody hears on this page. */
export function cornerClose(modalId: string): SafeHtml {
  return iconButton('close', 'Tutup modal', does('close-modal', { 'modal-id': modalId }))
}
