import '../../src/styles/owner/index.css'
import { onTestFinished } from 'vitest'
import { publish } from '../../src/globals.js'
import { filters, getChartFilterContext } from '../../src/owner/data/filters.js'
import { type DashboardData, dashboardData, emptyLists } from '../../src/owner/data/state.js'
import { mountOwnerShellToDom } from '../../src/owner/frame/mount.js'
import { renderAllDashboardViews } from '../../src/owner/frame/redraw.js'
import { ownerGlobals, replacingGlobals } from '../../src/owner/globals.js'
import { click } from './user.js'

export * from './owner_records.js'
export * from './user.js'

const FIRST_FILTERS = getChartFilterContext()
let isPublished = false

/** The owner's page as it stands after a load of these records, on the summary and with today chosen. */
export function showDashboard(records: Partial<DashboardData> = {}): void {
  if (!isPublished) publish('page', { ...ownerGlobals, ...replacingGlobals })
  isPublished = true
  document.body.innerHTML = '<div id="owner-app-root"></div><div id="owner-toast-container" role="status"></div>'
  Object.assign(dashboardData, emptyLists(), { settings: {}, maxTerminals: 1 }, records)
  mountOwnerShellToDom()
  renderAllDashboardViews()
  onTestFinished(() => void Object.assign(filters, FIRST_FILTERS))
}

/** The rows of a list, each as one line of text. */
export function rowsOf(bodyId: string): string[] {
  const rows = document.querySelectorAll<HTMLElement>(`#${bodyId} > tr`)
  // biome-ignore lint/performance/useDomNodeTextContent: what is wanted is the text as it is laid out
  return [...rows].map(({ innerText }) => innerText.replace(/\s+/g, ' ').trim())
}

/** By the menu at the side, which wants a wide screen. */
export function openSection(id: string): void {
  click(`#owner-desktop-sidebar [data-section-id="${id}"]`)
}

export function chooseFilters(...buttons: string[]): void {
  for (const button of ['#owner-btn-filter', ...buttons, '#modal-owner-filter footer button']) click(button)
}
