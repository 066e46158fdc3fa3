/*
 * Makes a date field whose visible text is a separate caption written day first, and keeps that
 * caption in step with the input's value.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { type ControlAttributes, controlAttributes } from '../../markup/attributes.js'
import { icon } from '../../markup/icons.js'
import { formatDmyDate, NO_DATE } from '../data/formats.js'

/** An unseen date input over its own caption: the browser would write the month first on an English phone. */
export function dayFirstDateField(id: string, caption: string, control: ControlAttributes): SafeHtml {
  // One id links the label, the caption and the input, so `control` must not bring a different
  // one.
  return safeHtml`<div class="field">
    <label for="${id}">${caption}</label>
    <div class="field-box date-field">
      <span data-owner-date-display="${id}" data-empty>${NO_DATE}</span>${icon('calendar')}
      <input type="date"${controlAttributes({ id, ...control })} />
    </div>
  </div>`
}

export function syncOwnerDateInputDisplay({ id, value }: HTMLInputElement): void {
  const caption = document.querySelector(`[data-owner-date-display="${CSS.escape(id)}"]`)
  if (!caption) return
  caption.textContent = formatDmyDate(value)
  caption.toggleAttribute('data-empty', caption.textContent === NO_DATE)
}

/**
 * For values set by code, which fire no change event and would leave the old dates on show.
 */
export function syncAllOwnerDateInputDisplays(): void {
  document.querySelectorAll<HTMLInputElement>('.date-field > input').forEach(syncOwnerDateInputDisplay)
}
