/*
 * Connects a printer over WebUSB and sends it bytes in chunks. Connecting stores the opened device
 * and its endpoint in the shared `PrinterState`, sending reads them from there, and disconnecting
 * empties them. Transfers go through the state's send queue, so they take turns with its other
 * jobs and can be cancelled between chunks.
 */
import { attempt } from '../../attempt.js'
import { messageOf } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import type { PrinterState } from '../printer_state.js'
import { isChooserCancel, type UsbDevice } from './device_types.js'
import { chunksOf } from './send_queue.js'
import { pause } from './timing.js'

const CHUNK_BYTES = 1024
const CHUNK_PAUSE_MS = 4

export async function connectUsb(printer: PrinterState): Promise<boolean> {
  if (!navigator.usb) {
    toast('WebUSB tidak didukung di browser ini.', 'warning')
    return false
  }
  // A second click while the chooser is open must not ask for another device. The `finally` below
  // lifts the flag on every way out.
  if (printer.isConnectingUsb) return false
  printer.isConnectingUsb = true
  printer.updatePrinterStatusBadge()
  try {
    const device = await navigator.usb.requestDevice({ filters: [] })
    if (!device) return false
    // Opened before anything is stored, so a device that fails here leaves the state's device and
    // endpoint as they were.
    printer.usbPrinterEndpointOut = await openEndpoint(device)
    printer.usbPrinterDevice = device
    printer.isUsbExplicitlyDisconnected = printer.isAbsenceTold = false
    // The state keeps one listener function, and adding the same one again on a later connect has
    // no effect.
    navigator.usb.addEventListener?.('disconnect', printer.usbLossListener)
    printer.saveSettings({
      lastUsbPrinterName: device.productName || 'Printer Thermal USB',
      printerDriverMode: 'webusb',
    })
    toast(`🟢 Terhubung ke ${device.productName || 'Printer USB'}!`)
    return true
  } catch (error) {
    // Closing the chooser is the user's choice and gets no error message.
    if (!isChooserCancel(error)) toast(`Gagal konek USB: ${messageOf(error)}`, 'error')
    return false
  } finally {
    printer.isConnectingUsb = false
    printer.updatePrinterStatusBadge()
  }
}

export function disconnectUsb(printer: PrinterState): void {
  // Held in a constant because the field is emptied below.
  const device = printer.usbPrinterDevice
  if (device?.opened) void attempt('[PrinterService] USB close:', () => device.close())
  printer.usbPrinterDevice = null
  printer.usbPrinterEndpointOut = null
  printer.isConnectingUsb = false
  printer.pendingPrintJob = null
  printer.isUsbExplicitlyDisconnected = true
  printer.updatePrinterStatusBadge()
  toast('Printer USB telah diputuskan.', 'info')
}

export function sendOverUsb(printer: PrinterState, bytes: Uint8Array): Promise<boolean> {
  return printer.sendQueue.add(async (signal, answered) => {
    // Read when the job's turn comes, not when it is queued, since the printer may have changed in
    // the meantime.
    const { usbPrinterDevice: device, usbPrinterEndpointOut: endpoint } = printer
    if (!device?.opened || endpoint === null) throw new Error('Printer USB belum terhubung.')
    const isChunked = bytes.length > CHUNK_BYTES
    for (const chunk of chunksOf(bytes, CHUNK_BYTES)) {
      const { status } = await device.transferOut(endpoint, chunk)
      if (status !== 'ok')
        throw new Error(`${isChunked ? 'Transfer USB chunk gagal' : 'Transfer USB gagal'}: ${status}`)
      // For 2500 bytes the chunks are 1024, 1024 and 452, and the shares 0.41, 0.41 and 0.18 add
      // up to the whole job.
      answered(chunk.length / bytes.length)
      if (isChunked) await pause(CHUNK_PAUSE_MS)
      // Checked after the pause, so a cancel during either the transfer or the pause counts. Even
      // after the last chunk it makes the answer false.
      if (signal.aborted) return false
    }
    return true
  })
}

/** Claims the first interface that takes bulk data. Where none says so, endpoint 1 is the usual one. */
async function openEndpoint(device: UsbDevice): Promise<number> {
  // WebUSB demands this order: open, choose a configuration, then claim an interface.
  // `configuration` is read again in the loop because selecting one fills it.
  await device.open()
  if (!device.configuration) await device.selectConfiguration(1)
  for (const { interfaceNumber, alternates } of device.configuration?.interfaces ?? []) {
    const endpoints = alternates.flatMap((alternate) => alternate.endpoints)
    const endpoint = endpoints.find(({ direction, type }) => direction === 'out' && type === 'bulk')
    if (!endpoint) continue
    await device.claimInterface(interfaceNumber)
    return endpoint.endpointNumber
  }
  return 1
}
