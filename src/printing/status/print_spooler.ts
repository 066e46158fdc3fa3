/*
 * Shows and hides the floating widget that follows a print in progress. Each report redraws it
 * whole, and a quiet one hides it. A cancelled print resets the figures and the sheet's queue line
 * as well.
 */
import { byId, optional, setShown, writeText } from '../../shell/page_elements.js'
import type { PrintProgress } from '../drivers/send_queue.js'

/**
 * There is no entry for "quiet", because renderPrintSpooler returns before it looks a state up.
 */
const STATES = {
  slow: { type: 'info', text: 'Mengirim data ke printer...' },
  stuck: { type: 'warning', text: 'Printer tidak menjawab' },
}

/** How far a long print is, and while the printer takes nothing, what waits for it. */
export function renderPrintSpooler({ state, jobs, percent }: PrintProgress): void {
  if (state === 'quiet') return hide()
  const widget = optional('print-spooler-widget')
  if (!widget) return
  widget.dataset.type = STATES[state].type
  writeText('spooler-status-desc', STATES[state].text)
  writeFigures(jobs, percent)
  // On the body, where no open dialog makes its button inert.
  if (widget.parentElement !== document.body) document.body.append(widget)
  setShown(widget, true)
  // Passing true leaves an open popover open, where a bare toggle would close it at every second
  // report. It has to follow the move to the body, since taking a popover out of its place closes
  // it.
  if (widget.popover) widget.togglePopover(true)
}

export function resetPrintSpoolerWidget(): void {
  if (!optional('print-spooler-widget')) return
  hide()
  writeFigures(0, 0)
  writeText('spooler-status-desc', 'Dibatalkan')
  writeText(optional('modal-bt-queue-info'), '0 Tugas (Siaga)')
}

function hide(): void {
  const widget = optional('print-spooler-widget')
  setShown(widget, false)
  if (widget?.popover) widget.togglePopover(false)
}

function writeFigures(jobs: number, percent: number): void {
  writeText('spooler-queue-count', `Antrean: ${jobs} tugas`)
  writeText('spooler-progress-percent', `${percent}%`)
  byId('spooler-progress-bar').style.width = `${percent}%`
}
