import type { UsbDevice, UsbInterface } from '../../src/printing/drivers/device_types.js'

/* The far end of the drivers: printers that keep what they are sent. */

const STATUS_INTERFACE = interfaceWith(0, { direction: 'in', type: 'bulk', endpointNumber: 1 })
const DATA_INTERFACE = interfaceWith(1, { direction: 'out', type: 'bulk', endpointNumber: 2 })

export class UsbPrinter implements UsbDevice {
  readonly productName = 'POS-58 USB'
  readonly transfers: Uint8Array[] = []
  opened = false
  configuration: UsbDevice['configuration'] = null
  /** Runs after each transfer. */
  onData = () => {}
  #claimed: number | undefined

  get received(): number[] {
    return this.transfers.flatMap((bytes) => [...bytes])
  }

  async open() {
    this.opened = true
  }

  async close() {
    this.opened = false
  }

  async selectConfiguration() {
    this.configuration = { interfaces: [STATUS_INTERFACE, DATA_INTERFACE] }
  }

  async claimInterface(interfaceNumber: number) {
    this.#claimed = interfaceNumber
  }

  async transferOut(endpointNumber: number, bytes: Uint8Array) {
    if (!this.opened) throw new DOMException('The device was disconnected.', 'NotFoundError')
    if (this.#claimed !== 1 || endpointNumber !== 2) return { status: 'stall' }
    this.transfers.push(bytes)
    this.onData()
    return { status: 'ok' }
  }

  switchOff(): void {
    this.opened = false
  }
}

function interfaceWith(interfaceNumber: number, endpoint: UsbInterface['alternates'][number]['endpoints'][number]) {
  return { interfaceNumber, alternates: [{ endpoints: [endpoint] }] }
}
