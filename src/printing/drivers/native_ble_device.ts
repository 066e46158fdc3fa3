/*
 * Makes a device of the native plugin usable like one from Web Bluetooth: an event target with a
 * `gatt` that connects, lists services and hands out characteristics. Calls travel from the device
 * through its `gatt` to the plugin, and losses travel back as a disconnect event on the device.
 * `connected` is the shared state that keeps one loss from being told twice. UUIDs are expanded to
 * their long form on the way in, so short and long ones match.
 */
import { attempt } from '../../attempt.js'
import {
  BLE_DISCONNECTED,
  type BleDevice,
  type BleServer,
  type ListenerHandle,
  type NativeBlePlugin,
  type NativeService,
} from './device_types.js'
import { NativeBleCharacteristic, type WriteRequest } from './native_ble_characteristic.js'
import { expandBleUuid } from './native_ble_plugin.js'

type PluginGetter = () => NativeBlePlugin | undefined

interface NativeBleService {
  uuid: string
  getCharacteristics(): Promise<NativeBleCharacteristic[]>
  getCharacteristic(uuid: string): Promise<NativeBleCharacteristic>
}

/** A device of the app shell's plugin that looks like one of the browser's own. */
export function createNativeBleDevice(
  getPlugin: PluginGetter,
  id: string,
  name = 'Printer Thermal',
): BleDevice & { gatt: NativeGatt } {
  // The device has to exist before its `gatt`, whose callback fires the event on it. Assigning the
  // fields onto the target itself keeps `addEventListener` working on the result.
  const device = new EventTarget()
  const gatt = new NativeGatt(getPlugin, id, () => device.dispatchEvent(new Event(BLE_DISCONNECTED)))
  return Object.assign(device, { id, name, gatt })
}

class NativeGatt implements BleServer {
  connected = false
  readonly #getPlugin: PluginGetter
  readonly #deviceId: string
  readonly #onDisconnected: () => void
  #anyDisconnect: ListenerHandle | undefined
  #ownDisconnect: ListenerHandle | undefined

  constructor(getPlugin: PluginGetter, deviceId: string, onDisconnected: () => void) {
    this.#getPlugin = getPlugin
    this.#deviceId = deviceId
    this.#onDisconnected = onDisconnected
    // A constructor can't wait, so the handle is stored whenever the plugin answers. This event
    // tells of every device, hence the comparison of ids.
    void attempt('[Bluetooth]', async () => {
      this.#anyDisconnect = await getPlugin()?.addListener?.('disconnected', (event) => {
        if (event.deviceId === deviceId) this.#lose()
      })
    })
  }

  async connect(): Promise<this> {
    const [plugin, deviceId] = [this.#plugin(), this.#deviceId]
    console.log(`[Bluetooth] Menghubungkan native BLE ke ${deviceId}...`)
    // The listener is set before connecting, so that a loss right afterwards is heard. Removing
    // the previous one first keeps repeated connects from piling up listeners.
    await attempt('[Bluetooth] Gagal memasang native disconnect listener:', async () => {
      await this.#ownDisconnect?.remove()
      this.#ownDisconnect = await plugin.addListener?.(`disconnected|${deviceId}`, () => {
        console.log(`[Bluetooth] Sinyal native putus (sleep/idle) diterima untuk ${deviceId}`)
        this.#lose()
      })
    })
    await plugin.connect({ deviceId })
    // Reached only when the plugin has connected; a rejection goes to the caller instead.
    this.connected = true
    return this
  }

  disconnect(): void {
    // The loop takes both handles before the fields are emptied on the next line.
    for (const handle of [this.#anyDisconnect, this.#ownDisconnect]) void attempt('[Bluetooth]', () => handle?.remove())
    this.#anyDisconnect = this.#ownDisconnect = undefined
    void attempt('[Bluetooth]', () => this.#getPlugin()?.disconnect({ deviceId: this.#deviceId }))
    // Told at once, without waiting for the plugin. A native event that arrives later finds
    // `connected` false and does nothing.
    this.#lose()
  }

  async getPrimaryService(uuid: string): Promise<NativeBleService> {
    return byUuid(await this.getPrimaryServices(), uuid, 'Service Bluetooth tidak ditemukan')
  }

  async getPrimaryServices(): Promise<NativeBleService[]> {
    const { services } = await this.#plugin().getServices({ deviceId: this.#deviceId })
    return services.map((service) => this.#wrap(service))
  }

  #wrap({ uuid, characteristics }: NativeService): NativeBleService {
    const service = expandBleUuid(uuid)
    // Looks up the plugin anew for each write, and throws if it has gone.
    const write = ({ mode, characteristic, value }: WriteRequest) => {
      const request = { deviceId: this.#deviceId, service, characteristic, value }
      return mode === 'noResponse' ? this.#plugin().writeWithoutResponse(request) : this.#plugin().write(request)
    }
    // Each call builds new characteristics, which start again from their declared properties and
    // know nothing of a route learned by earlier ones.
    const wrapAll = () => characteristics.map((own) => new NativeBleCharacteristic(own, characteristics, write))
    return {
      uuid: service,
      getCharacteristics: async () => wrapAll(),
      getCharacteristic: async (wanted) => byUuid(wrapAll(), wanted, 'Characteristic Bluetooth tidak ditemukan'),
    }
  }

  /** The plugin reports one loss through both of its events. */
  #lose(): void {
    if (!this.connected) return
    this.connected = false
    this.#onDisconnected()
  }

  #plugin(): NativeBlePlugin {
    const plugin = this.#getPlugin()
    if (!plugin) throw new Error('Plugin Bluetooth native tidak tersedia.')
    return plugin
  }
}

/**
 * Only the wanted UUID is expanded here, as the items already carry the long form: "2af1" finds
 * "00002af1-0000-1000-8000-00805f9b34fb".
 */
function byUuid<Item extends { uuid: string }>(items: readonly Item[], uuid: string, missing: string): Item {
  const found = items.find((item) => item.uuid === expandBleUuid(uuid))
  if (!found) throw new Error(`${missing}: ${uuid}`)
  return found
}
