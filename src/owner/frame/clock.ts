import { formatDottedTimeWithSeconds, formatShortDate } from '../../domain/index.js'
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
  const timer = setInterval(() => updateClock(elementId), intervalMs)
  return { stop: () => clearInterval(timer) }
}
