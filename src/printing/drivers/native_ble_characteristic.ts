/*
 * Writes bytes to a printer's characteristic through the plugin and learns which route the printer
 * accepts. A route is a characteristic with a write mode; the first comes from the declared
 * properties. When a write is refused, the same data goes through the other routes in turn, and
 * the one that works replaces the stored route for later writes. What is learned lives in the
 * object, so a caller has to keep using the same one.
 */
import { messageOf } from '../../domain/index.js'
import { type BleCharacteristic, canWrite, type NativeCharacteristic, type WriteProperties } from './device_types.js'
import { bytesToHex, expandBleUuid } from './native_ble_plugin.js'

type WriteMode = 'noResponse' | 'withResponse'

/** Where and how a printer takes its data. */
interface Route {
  characteristic: string
  mode: WriteMode
}

export type WriteRequest = Route & { value: string }

const MODES = ['noResponse', 'withResponse'] as const

/** Android's words for a write that the characteristic doesn't take in this mode. */
const REFUSAL = /200|Writing characteristic failed|not allowed/

/** Cheap printers declare what they don't do, so a refused write tries the other routes and keeps the one that works. */
export class NativeBleCharacteristic implements BleCharacteristic {
  readonly uuid: string
  readonly properties: WriteProperties
  readonly #siblings: string[]
  readonly #write: (request: WriteRequest) => Promise<void>
  #route: Route

  constructor(
    own: NativeCharacteristic,
    all: readonly NativeCharacteristic[],
    write: (request: WriteRequest) => Promise<void>,
  ) {
    const { write: withResponse = false, writeWithoutResponse = false } = own.properties
    this.uuid = expandBleUuid(own.uuid)
    // A characteristic that declares neither mode is treated as taking writes without response.
    // One that declares both starts without response too, and only one with `write` alone starts
    // with response.
    this.properties = { write: withResponse, writeWithoutResponse: writeWithoutResponse || !withResponse }
    this.#siblings = all.filter(canWrite).map(({ uuid }) => expandBleUuid(uuid))
    this.#write = write
    this.#route = {
      characteristic: this.uuid,
      mode: this.properties.writeWithoutResponse ? 'noResponse' : 'withResponse',
    }
  }

  async writeValue(bytes: Uint8Array): Promise<void> {
    const value = bytesToHex(bytes)
    const { characteristic, mode } = this.#route
    try {
      await this.#write({ characteristic, mode, value })
    } catch (error) {
      console.warn(`[Bluetooth] Penulisan ke ${characteristic} (mode ${mode}) gagal: ${messageOf(error)}`)
      // Other failures, such as a lost connection, go straight to the caller, because another
      // route wouldn't help.
      if (!REFUSAL.test(messageOf(error))) throw error
      // If no route works, this throws before the assignment and the old route stays.
      this.#route = await this.#writeAnotherWay(value)
    }
  }

  writeValueWithResponse(bytes: Uint8Array): Promise<void> {
    // The asked mode is not followed: the learned route decides, here and in the method below.
    return this.writeValue(bytes)
  }

  writeValueWithoutResponse(bytes: Uint8Array): Promise<void> {
    return this.writeValue(bytes)
  }

  /**
   * Tries the other mode of the same characteristic first, then both modes of each writable
   * sibling. From 2af1 without response and a sibling 2af2, the order is 2af1 with, 2af2 without,
   * 2af2 with. Here any error leads on to the next route, not just a refusal.
   */
  async #writeAnotherWay(value: string): Promise<Route> {
    const { characteristic, mode: refused } = this.#route
    const otherMode: Route = { characteristic, mode: refused === 'noResponse' ? 'withResponse' : 'noResponse' }
    const siblings = this.#siblings
      .filter((uuid) => uuid !== characteristic)
      .flatMap((uuid) => MODES.map((mode) => ({ characteristic: uuid, mode })))
    const errors: unknown[] = []
    console.log(`[Bluetooth] Mencoba mode sebaliknya (${otherMode.mode})...`)
    for (const route of [otherMode, ...siblings]) {
      try {
        await this.#write({ ...route, value })
        console.log(`[Bluetooth] ✅ Berhasil dengan mode alternatif ${route.mode}!`)
        return route
      } catch (error) {
        errors.push(error)
      }
    }
    // The list holds at least the other mode, so there is an error to throw.
    throw errors[0]
  }
}
