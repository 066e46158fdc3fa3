/*
 * Plays a USB printer, a Web Bluetooth printer and the Android app's Bluetooth plugin in memory,
 * behind the interfaces that the drivers use. A write passes the checks on connection and target
 * first; only then are its bytes kept, for a test to read from `received`. The USB printer wants
 * to be opened and interface 1 claimed before a transfer, the Bluetooth one a connected `gatt`.
 * Public fields such as `hasPaper`, `failures` and `takes` let a test choose what goes wrong.
 */
import type {
  BleDevice,
  BleServer,
  BleService,
  NativeBleEvent,
  NativeBlePlugin,
  NativeWrite,
  UsbDevice,
  UsbInterface,
} from '../../src/printing/drivers/device_types.js'

/* The far end of the drivers: printers that keep what they are sent. */

const STATUS_INTERFACE = interfaceWith(0, { direction: 'in', type: 'bulk', endpointNumber: 1 })
/**
 * The way out is on the second interface, so a driver that simply claims the first one gets a
 * stall.
 */
const DATA_INTERFACE = interfaceWith(1, { direction: 'out', type: 'bulk', endpointNumber: 2 })

export class UsbPrinter implements UsbDevice {
  readonly productName = 'POS-58 USB'
  readonly transfers: Uint8Array[] = []
  opened = false
  configuration: UsbDevice['configuration'] = null
  /** Runs after each transfer. */
  onData = () => {}
  /** Without paper, a transfer gets no answer. */
  hasPaper = true
  /** What a page that has this printer in reach finds as its USB access. */
  readonly host = Object.assign(new EventTarget(), { requestDevice: async () => this })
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

  /**
   * Fails in three ways: closed, it throws; with the wrong interface or endpoint it answers
   * `stall`; without paper it never settles, and those bytes stay unkept even if paper is put in
   * later.
   */
  async transferOut(endpointNumber: number, bytes: Uint8Array) {
    if (!this.opened) throw new DOMException('The device was disconnected.', 'NotFoundError')
    if (this.#claimed !== 1 || endpointNumber !== 2) return { status: 'stall' }
    if (!this.hasPaper) await new Promise(() => {})
    this.transfers.push(bytes)
    this.onData()
    return { status: 'ok' }
  }

  /**
   * Fires no event, so the page notices only at its next transfer. `unplug` is the opposite: it
   * tells the host and leaves `opened` alone.
   */
  switchOff(): void {
    this.opened = false
  }

  unplug(): void {
    this.host.dispatchEvent(Object.assign(new Event('disconnect'), { device: this }))
  }
}

function interfaceWith(interfaceNumber: number, endpoint: UsbInterface['alternates'][number]['endpoints'][number]) {
  return { interfaceNumber, alternates: [{ endpoints: [endpoint] }] }
}

const PRINTER_SERVICE = '000018f0-0000-1000-8000-00805f9b34fb'

export class BluetoothPrinter extends EventTarget implements BleDevice {
  readonly id = 'BT-1'
  readonly name = 'RPP02N'
  readonly writes: Uint8Array[] = []
  service = PRINTER_SERVICE
  isOn = true
  connections = 0
  /** So many of the next writes fail. */
  failures = 0
  /** Runs after each write. */
  onData = () => {}

  readonly gatt = {
    connected: false,
    connect: async (): Promise<BleServer> => {
      if (!this.isOn) throw new DOMException('Connection attempt failed.', 'NetworkError')
      this.connections++
      // The server handed out is `gatt` itself, so a later disconnect shows on the object that the
      // driver holds.
      return Object.assign(this.gatt, { connected: true })
    },
    disconnect: () => {
      // Cleared before the event, so that listeners already see the lost connection.
      this.gatt.connected = false
      this.dispatchEvent(new Event('gattserverdisconnected'))
    },
    getPrimaryService: async (uuid: string) => {
      // A test that changes `service` makes a lookup by the usual id fail, while
      // `getPrimaryServices` still answers.
      if (uuid !== this.service) throw new DOMException('No such service.', 'NotFoundError')
      return this.#service()
    },
    getPrimaryServices: async () => [this.#service()],
  }

  get received(): number[] {
    return this.writes.flatMap((bytes) => [...bytes])
  }

  switchOff(): void {
    // Set first, because a listener that reconnects at once must already be turned away.
    this.isOn = false
    this.gatt.disconnect()
  }

  #service(): BleService {
    const refuse = () => Promise.reject(new Error('GATT operation not permitted.'))
    const status = { properties: {}, writeValueWithResponse: refuse, writeValueWithoutResponse: refuse }
    // Offers both kinds of write, but the one with response is still the refusing one from
    // `status`.
    const data = {
      ...status,
      properties: { write: true, writeWithoutResponse: true },
      writeValueWithoutResponse: (bytes: Uint8Array) => this.#take(bytes),
    }
    return { getCharacteristics: async () => [status, data] }
  }

  async #take(bytes: Uint8Array): Promise<void> {
    // With `failures` at 2, two connected writes fail and the third passes, leaving -1. Set the
    // number anew, don't add to it. Writes while disconnected don't use it up.
    if (!this.gatt.connected || this.failures-- > 0) throw new Error('GATT operation failed.')
    this.writes.push(bytes)
    this.onData()
  }
}

/** The Android app's plugin, with one printer in reach that declares two characteristics. */
export class AppBluetooth implements NativeBlePlugin {
  readonly received: number[] = []
  /** Each write as "2af1 noResponse", whether it was taken or not. */
  readonly tries: string[] = []
  /** The one kind of write that the printer takes, and its answer to the others. */
  takes = '2af1 noResponse'
  refusal = 'Writing characteristic failed.'
  isRadioOn = true
  userAllowsRadio = true
  isScanning = false
  readonly #listeners = new Set<{ name: string; listener: (event: NativeBleEvent) => void }>()

  initialize = async () => {}
  connect = async () => {}
  disconnect = async () => {}
  isEnabled = async () => ({ value: this.isRadioOn })
  getBondedDevices = async () => ({ devices: [{ deviceId: 'AA:01' }] })
  requestDevice = async () => null
  write = (request: NativeWrite) => this.#take(request, 'withResponse')
  writeWithoutResponse = (request: NativeWrite) => this.#take(request, 'noResponse')

  async requestEnable() {
    if (!this.userAllowsRadio) throw new Error('Refused.')
    this.isRadioOn = true
  }

  async startScan() {
    this.isScanning = true
  }

  async stopScan() {
    this.isScanning = false
  }

  async getServices() {
    const properties = { write: true, writeWithoutResponse: true }
    // Both characteristics claim both kinds of write; which one really works shows only on trying,
    // as `takes` decides.
    return { services: [{ uuid: '18F0', characteristics: ['2AF1', '2AF2'].map((uuid) => ({ uuid, properties })) }] }
  }

  async addListener(name: string, listener: (event: NativeBleEvent) => void) {
    const entry = { name, listener }
    this.#listeners.add(entry)
    return { remove: () => this.#listeners.delete(entry) }
  }

  emit(name: string, event: NativeBleEvent = {}): void {
    // Goes through a copy, so listeners may add or remove others meanwhile.
    for (const entry of [...this.#listeners]) if (entry.name === name) entry.listener(event)
  }

  async #take({ characteristic, value }: NativeWrite, mode: string): Promise<void> {
    // Noted before the check, so refused tries are listed too. Characters 4 to 7 of a full id are
    // its short form: `00002af1-…` gives `2af1`.
    this.tries.push(`${characteristic.slice(4, 8)} ${mode}`)
    if (this.tries.at(-1) !== this.takes) throw new Error(this.refusal)
    // The bytes arrive as hex pairs with spaces between: "1b 40" becomes 27 and 64.
    this.received.push(...value.split(' ').map((pair) => Number.parseInt(pair, 16)))
  }
}
