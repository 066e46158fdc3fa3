/*
 * Builds the bottom sheet in which the owner narrows the dashboard by period and by till. The
 * period buttons each name one action with their own period as its data, while a custom range
 * opens a further box with two dates and its own apply button. The till buttons have only an empty
 * container here, inside a bar that stays hidden until page code fills and shows it.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { type ButtonOptions, button, type Content, fieldGroup, iconButton } from '../../markup/controls.js'
import { dialog } from '../../markup/dialog.js'
import type { Period } from '../data/filters.js'
import { does } from '../ui/controls.js'
import { dayFirstDateField } from '../ui/date_field.js'

/**
 * Ties the button's id and its action data to one period: '7days' gives the id filter-btn-7days
 * and the filter value 7days. Typing the argument as Period keeps out values that the filter does
 * not know.
 */
function periodButton(period: Period, text: Content, options: ButtonOptions = {}): SafeHtml {
  // The data must keep the exact period, since it is all that tells the shared action which button
  // was pressed.
  const control = { id: `filter-btn-${period}`, ...does('set-date-filter', { filter: period }) }
  // Later spreads win, so options can replace the id, the action or the pressed state. Only
  // 'today' starts pressed, which agrees with the "Hari Ini" that the header's filter button shows
  // at first.
  return button(text, { pressed: period === 'today', ...control, ...options })
}

/**
 * The custom label sits in its own span, so a chosen range can be written there without touching
 * the button.
 */
const periods = safeHtml`<div id="period-filter-container" class="keys" data-columns="2">
  ${periodButton('today', 'Hari Ini')}${periodButton('7days', '7 Hari')}${periodButton('30days', '30 Hari')}
  ${periodButton('custom', safeHtml`<span id="filter-custom-label">Pilih Periode</span>`, { title: 'Pilih rentang tanggal spesifik' })}
</div>`

/**
 * Two dates are needed before a range means anything, so this choice waits for its own button
 * instead of acting on each change.
 */
const customRange = safeHtml`<div id="custom-date-box" class="entry hidden">
  <div class="keys" data-columns="2">
    ${dayFirstDateField('filter-date-start', 'Dari (tgl/bln/th)', { label: 'Tanggal mulai (tgl/bln/th)' })}
    ${dayFirstDateField('filter-date-end', 'Sampai (tgl/bln/th)', { label: 'Tanggal akhir (tgl/bln/th)' })}
  </div>
  ${button('Pakai Rentang Tanggal', does('apply-custom-date-filter'))}
</div>`

/**
 * The bar hides the caption together with the buttons, so no lone "KASIR" heading shows while the
 * container is empty.
 */
const terminals = safeHtml`<div id="terminal-filter-bar" class="hidden">
  ${fieldGroup('KASIR', safeHtml`<div id="terminal-buttons-container" class="keys" data-columns="3"></div>`)}
</div>`

/** A choice takes effect at once; "Terapkan" only closes the sheet. */
export const filterSheet = dialog({
  id: 'modal-owner-filter',
  layer: 60,
  phone: 'bottom',
  title: safeHtml`Filter<span class="visually-hidden"> Periode dan Kasir</span>`,
  headerActions: iconButton('close', 'Tutup filter', does('close-filter-sheet')),
  body: safeHtml`${fieldGroup('PERIODE', periods)}${customRange}${terminals}`,
  footer: button('Terapkan', { tone: 'primary', ...does('close-filter-sheet') }),
})
