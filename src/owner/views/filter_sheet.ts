/*
 * Writes the chosen period and till into the shared filters object and redraws what depends on
 * them. A custom range goes from the arguments to the date fields, from there into filters, and
 * from filters back to the controls. Figures are drawn from the data at hand before
 * loadOlderPeriod is called. A change of till redraws only its bar and the figures.
 */
import { formatLocalIsoDate, safeHtml } from '../../domain/index.js'
import { button } from '../../markup/controls.js'
import {
  readText,
  refuse,
  renderInto,
  setPressed,
  setShown,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { filters, PERIODS, type Period, periodName } from '../data/filters.js'
import { formatDmyDate } from '../data/formats.js'
import { dashboardData } from '../data/state.js'
import { extractTerminalSlot } from '../data/terminal_slot.js'
import { daysBefore } from '../figures/trend.js'
import { loadOlderPeriod } from '../loading/older_period.js'
import { does } from '../ui/controls.js'
import { syncAllOwnerDateInputDisplays } from '../ui/date_field.js'
import { renderSalesLists } from './sales/lists.js'
import { renderCharts } from './summary/charts.js'
import { renderAllMetrics } from './summary/summary.js'

const START = 'filter-date-start'
const END = 'filter-date-end'

export function setDateFilter(period: Period): void {
  filters.dateFilter = period
  if (period === 'custom') {
    const today = new Date()
    // Each empty field gets its own default; with both empty the range is the last 30 days, today
    // included.
    filters.customStart = readText(START) || formatLocalIsoDate(daysBefore(today, 29))
    filters.customEnd = readText(END) || formatLocalIsoDate(today)
  }
  showPeriod()
  renderFigures()
  loadOlderPeriod()
}

export function applyCustomDateFilter(start = readText(START), end = readText(END)): void {
  if (!start || !end) return refuse('Pilih tanggal mulai dan tanggal akhir!')
  // ISO dates sort as text in date order, so a string comparison is enough. Equal dates pass and
  // make a period of one day.
  if (start > end) return refuse('Tanggal mulai tidak boleh lebih besar dari tanggal akhir!')
  // setDateFilter takes the range from the fields, so dates that came as arguments must be written
  // there first.
  writeFields({ [START]: start, [END]: end })
  setDateFilter('custom')
}

export function setTerminalFilter(slot: string): void {
  filters.terminalFilter = slot
  renderTerminalFilterBar()
  renderFigures()
}

/** A store with one till has nothing to choose, and sees all. */
export function renderTerminalFilterBar(): void {
  const slots = knownSlots()
  // Has to come before the buttons are built, since they read the filter for their pressed state.
  // Otherwise a slot chosen earlier would go on filtering behind a hidden bar.
  if (slots.length === 0) filters.terminalFilter = 'all'
  const choice = (terminal: string, text: string) =>
    button(text, { pressed: terminal === filters.terminalFilter, ...does('set-terminal-filter', { terminal }) })
  const tills = slots.map((slot) => choice(slot, `Kasir ${slot.slice(1)} (${slot})`))
  renderInto('terminal-buttons-container', safeHtml`${choice('all', 'Semua Kasir')}${tills}`)
  setShown('terminal-filter-bar', slots.length > 0)
  showActiveNote()
}

/** The tills that the store has or has had; none where that is the first alone. */
function knownSlots(): string[] {
  const { transactions, klerkHistory, maxTerminals } = dashboardData
  const seen = new Set([...transactions, ...klerkHistory].map(extractTerminalSlot))
  // Without a maxTerminals the number of different slots seen stands in for it.
  const count = maxTerminals || seen.size
  // A lone till with another slot, such as K2, still gets the bar.
  if (count <= 1 && [...seen].every((slot) => slot === 'K1')) return []
  // Counts up to two slots at least, then adds those seen beyond the count: a count of 3 with K5
  // seen gives K1, K2, K3 and K5, and K2 seen alone gives K1 and K2.
  const numbered = Array.from({ length: Math.max(count, 2) }, (_, index) => `K${index + 1}`)
  return [...new Set([...numbered, ...seen])].sort()
}

function showPeriod(): void {
  const { dateFilter, customStart, customEnd } = filters
  const isCustom = dateFilter === 'custom'
  for (const period of PERIODS) if (period !== 'all') setPressed(`filter-btn-${period}`, period === dateFilter)
  writeText('owner-filter-pill-text', periodName())
  setShown('custom-date-box', isCustom)
  if (isCustom) writeFields({ [START]: customStart, [END]: customEnd })
  syncAllOwnerDateInputDisplays()
  const range = `${formatDmyDate(customStart)} - ${formatDmyDate(customEnd)}`
  writeText('filter-custom-label', isCustom ? range : 'Pilih Periode')
  showActiveNote()
}

/**
 * The text holds both period and till, so a change of either calls this; it shows only while one
 * till is chosen.
 */
function showActiveNote(): void {
  writeText('owner-filter-active-note', `Filter aktif: ${periodName()} · ${filters.terminalFilter}`)
  setShown('owner-filter-active-note', filters.terminalFilter !== 'all')
}

function renderFigures(): void {
  renderAllMetrics()
  renderSalesLists()
  renderCharts()
}
