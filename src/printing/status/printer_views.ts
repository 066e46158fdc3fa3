/*
 * Writes the printer's state into the page: the header's pill, the receipt button, the spooler
 * widget, the sheet and its device list. Everything shown is derived from the snapshot that is
 * passed in, so a repeated call with the same one changes nothing. Elements that a page may lack
 * are looked up as optional.
 */
import { refreshScreens } from '../../globals.js'
import { optional, renderInto, setShown, setTone, writeText } from '../../shell/page_elements.js'
import { deviceListMarkup } from './device_list_markup.js'
import { renderPrintSpooler } from './print_spooler.js'
import { getConnectionStatus, type PrinterUiSnapshot, printRoadOf, sheetTextsOf } from './printer_status.js'

/**
 * Unlike the spooler widget, the sheet's queue line is shown in the quiet state too, so all three
 * states need a word.
 */
const QUEUE_STATES = { quiet: 'Siaga', slow: 'Mencetak', stuck: 'Menunggu' }

/* The owner page has the service but none of these views. */

/** The header's pill, the sheet and the printer dialog at once, so that the three always agree. */
export function renderPrinterStatusIndicators(snapshot: PrinterUiSnapshot): void {
  const { connected, deviceName, badgeText, badgeClass } = getConnectionStatus(snapshot)
  const hint = connected
    ? `Printer terhubung (${deviceName}) • Klik untuk setting`
    : 'Printer terputus • Klik untuk hubungkan'
  writeText(optional('printer-status-badge'), badgeText)
  setTone(optional('printer-status-badge'), badgeClass)
  // The dot knows only two tones. In rawbt mode it is therefore "ok" while the badge beside it is
  // "warn".
  setTone(optional('printer-status-dot'), connected ? 'ok' : 'warn')
  writeText(
    optional('bluetooth-status-label') ?? optional('printer-status-label'),
    connected ? deviceName : 'Printer siap',
  )
  const pill = optional('bluetooth-status-indicator')
  pill?.setAttribute('title', hint)
  // A stuck print warns even when the printer is connected. A missing printer warns only if one is
  // expected, so a shop without a printer sees a plain pill.
  setTone(pill, (snapshot.expectsPrinter && !connected) || snapshot.progress.state === 'stuck' ? 'warn' : 'plain')
  const [printText, target] = printRoadOf(snapshot)
  writeText(optional('btn-print-receipt-text'), printText)
  optional('btn-print-receipt')?.setAttribute('title', `Cetak langsung ke ${target}`)
  renderPrintSpooler(snapshot.progress)
  renderPrinterModalStatus(snapshot)
  // The dialog gets no snapshot: updateVelPrinterModalUI asks the printer service for the status
  // itself.
  refreshScreens('updateVelPrinterModalUI')
}

export function renderPrinterModalStatus(snapshot: PrinterUiSnapshot): void {
  // The sheet's parts are written by plain id below, so a page without the sheet has to stop here.
  if (!optional('modal-bluetooth-quick')) return
  const { connected, dotClass } = getConnectionStatus(snapshot)
  const texts = sheetTextsOf(snapshot)
  setTone('modal-bt-status-card', connected ? 'ok' : 'plain')
  setTone('modal-bt-status-dot', dotClass)
  writeText('modal-bt-device-name', texts.deviceName)
  writeText('modal-bt-status-text', texts.status)
  writeText('modal-bt-detail-text', texts.detail)
  writeText('modal-bt-paper-badge', snapshot.paper)
  // Two jobs in a slow print read "2 Tugas (Mencetak)".
  writeText('modal-bt-queue-info', `${snapshot.progress.jobs} Tugas (${QUEUE_STATES[snapshot.progress.state]})`)
  writeText('btn-modal-bt-switch-mode-text', texts.switchText)
  writeText('btn-modal-bt-connect-text', texts.connectText)
  // System and rawbt have an empty connect text, which hides this button and the disconnect button
  // below.
  setShown('btn-modal-bt-connect', texts.connectText !== '')
  // A printer that is off can be given up too, and no receipt complains of it then.
  setShown('btn-modal-bt-disconnect-quick', texts.connectText !== '' && (connected || snapshot.expectsPrinter))
}

/**
 * The status functions above do not redraw the list, so a change to the devices or to the scan
 * needs this call as well.
 */
export function renderBluetoothDeviceList(snapshot: PrinterUiSnapshot): void {
  renderInto(optional('modal-bt-device-list'), deviceListMarkup(snapshot))
}
