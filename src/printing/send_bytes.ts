import { messageOf } from '../domain/index.js'
import { OFFER_MS, offer, toast } from '../shell/notices/toast.js'
import { promptConnect } from './connect_prompt.js'
import { isRadioOn } from './drivers/ble_radio.js'
import { reconnectSilently } from './drivers/ble_reconnect.js'
import { sendOverBluetooth } from './drivers/ble_send.js'
import { printViaRawBT } from './drivers/rawbt.js'
import { raceWithTimeout } from './drivers/timing.js'
import { sendOverUsb } from './drivers/usb_driver.js'
import { escposToSheet } from './escpos/escpos_sheet.js'
import { jobLabel, type PendingPrintJob } from './jobs/print_job.js'
import { fillPrintPage, openPrintPage } from './print_page.js'
import type { PrinterState } from './printer_state.js'
import { type DriverMode, toDriverMode } from './status/printer_status.js'

type Transport = (printer: PrinterState, job: PendingPrintJob) => Promise<boolean>

const RECONNECT_MS = 2200

const TRANSPORTS: Readonly<Record<DriverMode, Transport>> = {
  async bluetooth(printer, job) {
    if (printer.isBluetoothConnected()) return sendOverBluetooth(printer, job.bytes)
    const isRadioOff = !(await isRadioOn())
    if (!isRadioOff) await raceWithTimeout(reconnectSilently(printer), RECONNECT_MS, false)
    if (job.meta.isAuto && !printer.isBluetoothConnected()) return skip(printer, job, 'Bluetooth')
    const isReady = await promptConnect(printer, { pendingJob: job, precheckedBluetoothOff: isRadioOff })
    return isReady && sendOverBluetooth(printer, job.bytes)
  },

  async webusb(printer, job) {
    if (printer.isUsbConnected()) return sendOverUsb(printer, job.bytes)
    if (job.meta.isAuto) return skip(printer, job, 'USB')
    return (await promptConnect(printer, { pendingJob: job })) && sendOverUsb(printer, job.bytes)
  },

  async rawbt(_printer, { bytes }) {
    printViaRawBT(bytes)
    return true
  },

  async system(printer, { bytes, meta }) {
    // On this `false` the QRIS settings print a page of their own, with the store's picture of the code.
    if (meta.type === 'qris') return false
    // Queued, not at once: the dialog stops the page's script, and the sale behind a receipt has to end first.
    return printer.sendQueue.add(async () => {
      fillPrintPage(escposToSheet(bytes, printer.getPaperWidth()))
      return openPrintPage()
    })
  },
}

/** Never throws. The user is told of what should have come out and hasn't, and may be holding half a receipt. */
export async function sendBytes(printer: PrinterState, job: PendingPrintJob): Promise<boolean> {
  try {
    return await TRANSPORTS[toDriverMode(printer.getDriverMode())](printer, job)
  } catch (error) {
    console.warn('[PrinterService] sendBytesToPrinter error:', messageOf(error))
    printer.updatePrinterStatusBadge()
    offerAgain(printer, job, reasonOf(error))
    return false
  }
}

/** What a browser or the app's plugin says of a lost printer is English. */
function reasonOf(error: unknown): string {
  const isLoss = error instanceof DOMException || (error instanceof Error && error.cause !== undefined)
  return isLoss ? 'Sambungan ke printer terputus.' : messageOf(error)
}

/** This offer takes the place of the last one, so the slips that are still offered come with it. */
function offerAgain(printer: PrinterState, job: PendingPrintJob, reason: string): void {
  const jobs = Date.now() < printer.offeredUntil ? [...printer.offeredJobs, job] : [job]
  printer.offeredJobs = jobs
  printer.offeredUntil = Date.now() + OFFER_MS
  const slips = jobs.length === 1 ? jobLabel(job.meta.type) : `${jobs.length} cetakan`
  offer(`${slips} gagal dicetak: ${reason}`, 'error', { label: 'Cetak ulang', run: () => sendAgain(printer, jobs) })
}

/** Sends the slips as one job, which asks for a printer once. */
async function sendAgain(printer: PrinterState, jobs: readonly PendingPrintJob[]): Promise<void> {
  printer.offeredJobs = []
  const [type, ...others] = new Set(jobs.map(({ meta }) => meta.type))
  const meta = type && others.length === 0 ? { type } : {}
  const isSent = await sendBytes(printer, { bytes: Uint8Array.from(jobs.flatMap(({ bytes }) => [...bytes])), meta })
  if (isSent) toast(`✅ ${jobLabel(meta.type)} berhasil dicetak!`)
}

/**
 * Who has no printer, or has disconnected it, misses nothing. Behind each sale, the header says well enough that it is off;
 * whoever has just pressed "Simpan dan cetak" waits for a slip.
 */
function skip(printer: PrinterState, { meta }: PendingPrintJob, link: string): false {
  const reason = `Printer ${link} belum terhubung.`
  if (printer.expectsPrinter && !(printer.isAbsenceTold && meta.type === 'receipt')) {
    printer.isAbsenceTold = true
    throw new Error(reason)
  }
  console.warn(`[PrinterService] Auto-print dilewati: ${reason}`)
  return false
}
