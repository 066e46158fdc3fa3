import { formatDottedTimeWithSeconds, formatLocalIsoDate, formatShortDate } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { optional, writeText } from '../../shell/page_elements.js'

/** "05 Des 2026 14.05.09" */
export function updateClock(elementId = 'owner-clock'): string {
  const now = new Date()
  const text = `${formatShortDate(now).replace(/^\d /, '0$&')} ${formatDottedTimeWithSeconds(now)}`
  writeText(optional(elementId), text)
  return text
}

export function startLiveClock(intervalMs = 1000, elementId = 'owner-clock'): { stop: () => void } {
  updateClock(elementId)
  let day = formatLocalIsoDate()
  const timer = setInterval(() => {
    updateClock(elementId)
    if (day === formatLocalIsoDate()) return
    day = formatLocalIsoDate()
    // A page that was left open shows the new day under "Hari Ini".
    callGlobal('renderAllDashboardViews')
  }, intervalMs)
  return { stop: () => clearInterval(timer) }
}

/** Counts down and reloads, for an embedder that wants it. The page itself follows the changes as they happen. */
export function startAutoRefreshTimer(
  seconds = 30,
  refresh: () => unknown = () => callGlobal('fetchDashboardData'),
  elementId = 'refresh-timer',
): { stop: () => void; getCountdown: () => number } {
  let count = seconds
  const timer = setInterval(() => {
    writeText(optional(elementId), `${--count}s`)
    if (count > 0) return
    count = seconds
    refresh()
  }, 1_000)
  return { stop: () => clearInterval(timer), getCountdown: () => count }
}
