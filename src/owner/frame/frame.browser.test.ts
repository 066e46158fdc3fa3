/*
 * Runs the owner page in a real browser and checks the frame from the outside, through clicks,
 * keys and the text that appears. Each test draws its own dashboard with showDashboard and the
 * records it needs, then reads the result from the DOM. The expected sums rest on one piece of
 * kopi selling for Rp 5.000. Tests about time replace only the clock functions they need and
 * restore them when they finish.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import {
  chooseFilters,
  click,
  daysAgo,
  element,
  fill,
  isVisible,
  kopi,
  mie,
  openSection,
  product,
  rowsOf,
  saleOf,
  showDashboard,
  textOf,
} from '../../../test/support/owner_page.js'
import { findMissingIds } from '../../../test/support/page_ids.js'
import { dashboardData } from '../data/state.js'
import { startAutoRefreshTimer, startLiveClock } from './clock.js'
import { renderAllDashboardViews } from './redraw.js'

/**
 * Loads the owner modules as raw text without running them, so that the ids they ask for can be
 * compared with the ids in the page.
 */
const sources = import.meta.glob<string>(['/src/owner/**/*.ts', '!**/*.test.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

const shownSections = () => [...document.querySelectorAll('main > section:not(.hidden)')].map(({ id }) => id)

// One test narrows the window to a phone's width, so the size is set again before each.
beforeEach(() => page.viewport(1366, 768))

test('the page has every id that its code asks for, each once', () => {
  showDashboard()
  const ids = [...document.querySelectorAll('[id]')].map(({ id }) => id)
  // Keeps every occurrence after the first, so a failure names the repeated ids: a, b, a would
  // leave a.
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([])
  expect(findMissingIds(sources)).toEqual([])
})

test('no control waits for the till’s events', () => {
  showDashboard()
  expect(document.querySelector('[data-pos-action]')).toBeNull()
})

test('one section shows at a time, and a tab comes back as it was left', async () => {
  showDashboard()
  openSection('section-top10-products')
  expect([shownSections(), textOf('#owner-desktop-page-title')]).toEqual([
    ['section-top10-products'],
    'Top 10 Terlaris',
  ])
  // The search box belongs to the transaction tab but is hidden for the top10 segment.
  expect(isVisible('#owner-tx-search')).toBe(false)

  await page.viewport(390, 844)
  click('#tab-btn-stok')
  click('[data-inv-seg="dsi"]')
  expect(shownSections()).toEqual(['section-dsi-analysis'])
  click('#tab-btn-transaksi')
  expect(shownSections()).toEqual(['section-top10-products'])
})

test('the cards, the note and a tab that was out of sight all follow the period and the till', () => {
  const atSecond = { terminalId: 'K2' }
  showDashboard({
    products: [kopi, mie],
    transactions: [
      saleOf(kopi, 1),
      saleOf(kopi, 2, { date: daysAgo(7), ...atSecond }),
      saleOf(mie, 1, { date: daysAgo(8) }),
    ],
  })
  // Opening this section first draws the stock tab and clears its mark. The later checks then
  // prove that a filter change marks it again.
  openSection('section-dsi-analysis')
  openSection('section-overview-summary')
  expect(textOf('#kpi-omzet')).toBe('Rp 5.000')

  chooseFilters('[data-terminal="K2"]', '#filter-btn-7days')
  // Of the three sales only the two pieces of kopi were made at K2, and the seven-day period still
  // includes a sale of seven days ago: 2 × 5.000 = 10.000.
  expect([textOf('#kpi-omzet'), textOf('#owner-filter-active-note')]).toEqual([
    'Rp 10.000',
    'Filter aktif: 7 Hari · K2',
  ])
  openSection('section-dsi-analysis')
  expect(rowsOf('dsi-tbody')[0]).toContain('Terjual: 2 pcs')
  chooseFilters('[data-terminal="all"]')
  // With all tills the period holds both kopi sales, 1 + 2 = 3 pieces.
  expect(rowsOf('dsi-tbody')[0]).toContain('Terjual: 3 pcs')
  expect(isVisible('#owner-filter-active-note')).toBe(false)
})

test('a range that ends before it begins is refused, and the figures stay', () => {
  // The custom choice starts out with a range that reaches back 29 days, so it counts the single
  // piece and leaves out the nine sold a day earlier. Refusing the new end date must keep that sum
  // at 5.000.
  showDashboard({ transactions: [saleOf(kopi, 1, { date: daysAgo(29) }), saleOf(kopi, 9, { date: daysAgo(30) })] })
  click('#owner-btn-filter')
  click('#filter-btn-custom')
  fill('#filter-date-end', daysAgo(40))
  click('[data-owner-action="apply-custom-date-filter"]')
  expect(textOf('#owner-toast-container p')).toBe('Tanggal mulai tidak boleh lebih besar dari tanggal akhir!')
  expect(textOf('#kpi-omzet')).toBe('Rp 5.000')
})

test('a finger on the bars reads that day, and a second tap lets go of it', () => {
  showDashboard({ transactions: [saleOf(kopi, 6)] })
  const bars = element('#owner-hero-bars')
  // The right edge of the bars falls on the latest day, which is today.
  const tap = () => bars.dispatchEvent(new PointerEvent('pointerdown', { clientX: bars.getBoundingClientRect().right }))
  tap()
  expect(textOf('#owner-hero-readout-date')).toMatch(/• 1 trx$/)
  expect(textOf('#owner-hero-readout-val')).toBe('Rp 30.000')
  tap()
  // With no day chosen the readout shows the average: 30.000 over 30 days is 1.000 a day.
  expect(textOf('#owner-hero-readout-val')).toBe('Rata-rata Rp 1.000/hr')
})

test('a sale that comes in leaves the day that is read in the bars, and the focus in the list', () => {
  const sales = [saleOf(kopi, 6), saleOf(kopi, 1)]
  showDashboard({ transactions: sales })
  const bars = element('#owner-hero-bars')
  bars.dispatchEvent(new PointerEvent('pointerdown', { clientX: bars.getBoundingClientRect().right }))
  openSection('section-live-feed')
  const link = (id = '') => element(`#live-transactions-tbody button[data-trx-id="${id}"]`)
  link(sales[1]?.id).focus()

  dashboardData.transactions = [saleOf(kopi, 1), ...sales]
  renderAllDashboardViews()
  // The button is looked up anew, because the redraw may have put another element in place of the
  // one that had the focus.
  expect(document.activeElement).toBe(link(sales[1]?.id))
  openSection('section-overview-summary')
  // Two sales were there and one came in, so the day still being read now counts three.
  expect(textOf('#owner-hero-readout-date')).toMatch(/• 3 trx$/)
})

test('a page that was left open overnight shows the new day', () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  vi.setSystemTime('2026-12-05T23:58:00+07:00')
  showDashboard({ transactions: [saleOf(kopi, 1)] })
  const { stop } = startLiveClock()
  onTestFinished(stop)
  expect(textOf('#kpi-omzet')).toBe('Rp 5.000')
  // In UTC the two moments are 16:58 and 01:03 of the next day, so the date changes there as well
  // as at +07:00. Setting the time fires no timer; the second that is advanced below lets the
  // clock tick once and notice the new day.
  vi.setSystemTime('2026-12-06T08:03:00+07:00')
  vi.advanceTimersByTime(1_000)
  expect(textOf('#kpi-omzet')).toBe('Rp 0')
})

test.each([
  ['#owner-btn-filter', 'modal-owner-filter'],
  ['[data-owner-action="open-owner-expenses-modal"]', 'modal-owner-expenses'],
  ['[data-owner-action="open-owner-kasbon-modal"]', 'modal-owner-kasbon'],
])('Escape closes what %s has opened', async (opener, sheet) => {
  showDashboard()
  click(opener)
  expect(isVisible(`#${sheet}`)).toBe(true)
  await userEvent.keyboard('{Escape}')
  expect(isVisible(`#${sheet}`)).toBe(false)
})

test('the charts are drawn when their panel opens', async () => {
  showDashboard({ transactions: [saleOf(kopi, 6)] })
  const { Chart } = await import('chart.js')
  expect(Chart.getChart('revenueChart')).toBeUndefined()
  click('#owner-analytics-details > summary')
  // The browser sends the toggle event of a details element later, not during the click, so the
  // test polls until the chart exists.
  await expect.poll(() => Chart.getChart('paymentMethodChart')?.data.datasets[0]?.data).toEqual([30_000, 0, 0])
  expect(Chart.getChart('revenueChart')?.data.datasets[0]?.data[10]).toBe(30_000)
})

test('long lists come forty rows at a time, and a new search starts anew', () => {
  const name = (index: number) => `<img src=x> ${index}`
  // Stock runs from 0 to 5 over and over, and all 47 products count as critical. The names contain
  // markup to show that they appear as text and don't become images.
  showDashboard({ products: Array.from({ length: 47 }, (_, index) => product(name(index), { stock: index % 6 })) })
  openSection('section-low-stock')
  expect(rowsOf('low-stock-tbody')[0]).toMatch(/^<img src=x> 0 .* Habis \(0 pcs\)/)
  // The last row is the note with the remainder: 47 − 40 = 7.
  expect(rowsOf('low-stock-tbody').at(-1)).toContain('Menampilkan 40 dari 47 produk kritis (7 lainnya)')

  openSection('section-dsi-analysis')
  click('#dsi-tbody [data-load-more="40"]')
  expect(rowsOf('dsi-tbody')).toHaveLength(47)
  fill('#dsi-search-input', 'IMG')
  // The search ignores case and matches all 47 names, but the list is back to 40 rows plus the row
  // that offers more.
  expect(rowsOf('dsi-tbody')).toHaveLength(41)
})

test('the countdown refreshes at zero and begins again, until it is stopped', () => {
  showDashboard()
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const refresh = vi.fn()
  const { stop } = startAutoRefreshTimer(3, refresh)
  vi.advanceTimersByTime(4_000)
  stop()
  vi.advanceTimersByTime(4_000)
  // The ticks write 2s, 1s and 0s, where the refresh runs and the count returns to 3, and the
  // fourth writes 2s. The four seconds after the stop change nothing.
  expect([document.getElementById('refresh-timer')?.textContent, refresh.mock.calls.length]).toEqual(['2s', 1])
})
