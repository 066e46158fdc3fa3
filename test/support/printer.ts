import { onTestFinished, vi } from 'vitest'
import { printerService } from '../../src/printing/printer_service.js'
import { PrinterState } from '../../src/printing/printer_state.js'
import { pos } from '../../src/store/state/pos.js'
import { slipsOf } from './paper.js'
import { UsbPrinter } from './printer_devices.js'

export { flat } from './paper.js'

export interface TestPrinter {
  /** All that was printed so far, a text for each slip. */
  slips(): string[]
  /** Waits for the next slip that this hasn't answered yet. */
  nextSlip(): Promise<string>
  switchOff(): void
}

/** A USB printer at the far end of the real driver, connected until the test ends. After `testShop()`. */
export async function plugInPrinter(): Promise<TestPrinter> {
  const device = new UsbPrinter()
  offerToPage(navigator, 'usb', device.host)
  await printerService.connectUsbPrinter()
  // Connecting has saved the settings and spoken; neither is what the test is about.
  await pos.saveSettings(false)
  document.querySelector('#toast-container .toast')?.remove()

  const slips = () => slipsOf(device.received, printerService.getPaperWidth())
  let taken = 0
  return {
    slips,
    switchOff: () => device.switchOff(),
    async nextSlip() {
      const index = taken++
      return vi.waitUntil(async () => (await isIdle()) && slips()[index], { timeout: 60_000, interval: 10 })
    },
  }
}

/** Gives the page a device interface until the test ends, when the service forgets its printer too. */
export function offerToPage(host: object, name: string, value: unknown): void {
  Object.defineProperty(host, name, { value, configurable: true })
  onTestFinished(async () => {
    printerService.sendQueue.clear()
    await printerService.stopBluetoothScanInModal()
    Reflect.deleteProperty(host, name)
    // These two stay: they report to the state that made them.
    const { sendQueue: _queue, usbLossListener: _listener, ...unconnected } = new PrinterState()
    Object.assign(printerService, unconnected, { _autoReconnectListenersInstalled: true })
  })
}

function isIdle(): Promise<boolean> {
  return printerService.sendQueue.add(async () => true)
}
