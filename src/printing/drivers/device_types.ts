/* As much of Web Bluetooth, WebUSB and the app shell's plugin as the drivers use; the DOM's types have none of it. */

export interface BleAccess {
  /**
   * The methods are optional because browsers differ in what they offer. Without `getDevices`, a
   * remembered printer can't be found silently and needs the chooser.
   */
  requestDevice?(options: BleChooserOptions): Promise<BleDevice | null | undefined>
  getAvailability?(): Promise<boolean>
  getDevices?(): Promise<BleDevice[]>
}

export interface BleChooserOptions {
  acceptAllDevices?: boolean
  /**
   * Web Bluetooth denies access to services that were named neither here nor in a filter, even
   * after the user picked the device.
   */
  optionalServices?: readonly string[]
  filters?: readonly { services?: readonly string[] }[]
}

/**
 * Both the browser's devices and the wrapper around the app's plugin have this shape, so the code
 * that connects and sends needn't tell them apart.
 */
export interface BleDevice extends Pick<EventTarget, 'addEventListener' | 'removeEventListener'> {
  readonly id: string
  readonly name?: string | null | undefined
  readonly gatt?: BleServer
}

export interface BleServer {
  readonly connected: boolean
  /**
   * Resolves to the server whose services can be asked for; `openCharacteristic` waits for it
   * before looking for one to write to.
   */
  connect(): Promise<BleServer>
  disconnect(): void
  getPrimaryService(uuid: string): Promise<BleService>
  getPrimaryServices(): Promise<BleService[]>
}

export interface BleService {
  getCharacteristics(): Promise<BleCharacteristic[]>
}

export interface WriteProperties {
  /**
   * Either flag may be missing, which counts as false.
   */
  readonly write?: boolean
  readonly writeWithoutResponse?: boolean
}

export interface BleCharacteristic {
  readonly properties: WriteProperties
  writeValueWithResponse(bytes: Uint8Array): Promise<void>
  /**
   * Preferred for sending when the characteristic allows it. It resolves without the printer's
   * confirmation, so success here doesn't prove that the paper came out.
   */
  writeValueWithoutResponse(bytes: Uint8Array): Promise<void>
}

/**
 * Listeners are added and removed under this same name; a different one on either side would leave
 * old loss listeners behind.
 */
export const BLE_DISCONNECTED = 'gattserverdisconnected'

export interface UsbAccess {
  requestDevice(options: { filters: readonly object[] }): Promise<UsbDevice | null | undefined>
  addEventListener?(type: 'connect' | 'disconnect', listener: (event: UsbLoss) => void): void
}

/** A device that was unplugged or switched off. */
export interface UsbLoss {
  readonly device: UsbDevice
}

export interface UsbDevice {
  readonly productName?: string | null
  readonly opened: boolean
  /**
   * Null until a configuration is selected, which WebUSB wants before an interface is claimed.
   */
  readonly configuration: { interfaces: readonly UsbInterface[] } | null
  open(): Promise<void>
  close(): Promise<void>
  selectConfiguration(value: number): Promise<void>
  claimInterface(interfaceNumber: number): Promise<void>
  /**
   * WebUSB can resolve with a status other than `ok`, such as `stall`, so a transfer that didn't
   * throw may still have failed.
   */
  transferOut(endpointNumber: number, bytes: Uint8Array): Promise<{ status: string }>
}

export interface UsbInterface {
  interfaceNumber: number
  /**
   * The endpoint number for `transferOut` comes from here, and the interface that holds it has to
   * be claimed first.
   */
  alternates: readonly { endpoints: readonly { direction: string; type: string; endpointNumber: number }[] }[]
}

export interface NativeBlePlugin {
  /**
   * The drivers await initialization before they ask for the radio, scan or look up a device.
   */
  initialize(options: { neverForLocation: boolean }): Promise<void>
  isEnabled(): Promise<{ value: boolean }>
  requestEnable(): Promise<void>
  /**
   * Optional, and its absence sends the search to the device chooser instead.
   */
  startScan?(options: { allowDuplicates: boolean }): Promise<void>
  stopScan?(): Promise<void>
  /** The events are `scanResult`, `disconnected`, and `disconnected|` followed by a device id. */
  addListener?(name: string, listener: (event: NativeBleEvent) => void): Promise<ListenerHandle>
  connect(target: { deviceId: string }): Promise<void>
  disconnect(target: { deviceId: string }): Promise<void>
  getServices(target: { deviceId: string }): Promise<{ services: NativeService[] }>
  write(request: NativeWrite): Promise<void>
  writeWithoutResponse(request: NativeWrite): Promise<void>
  getBondedDevices(): Promise<{ devices: NativeDevice[] }>
  requestDevice(options: { services?: string[] }): Promise<Partial<NativeDevice> | null | undefined>
}

export interface NativeDevice {
  deviceId: string
  name?: string
}

/**
 * One shape serves scan results and disconnects, so each field may be missing and has to be
 * checked before use.
 */
export interface NativeBleEvent {
  deviceId?: string
  device?: Partial<NativeDevice>
  localName?: string
  rssi?: number
}

export interface NativeService {
  uuid: string
  characteristics: NativeCharacteristic[]
}

export interface NativeCharacteristic {
  uuid: string
  properties: WriteProperties
}

export interface NativeWrite {
  deviceId: string
  service: string
  characteristic: string
  /** Hex pairs with blanks between them. */
  value: string
}

export interface ListenerHandle {
  /**
   * The result may or may not be a promise, so callers shouldn't count on either.
   */
  remove(): unknown
}

declare global {
  interface Navigator {
    readonly bluetooth?: BleAccess
    readonly usb?: UsbAccess
  }
}

/**
 * Merges the plugin into the shell's own interface, which keeps Bluetooth types out of the device
 * module.
 */
declare module '../../shell/device/device.js' {
  interface AppShell {
    bluetoothLe?: NativeBlePlugin
  }
}

/**
 * One of the two ways to write is enough: `{ writeWithoutResponse: true }` passes, while a
 * characteristic that only notifies doesn't.
 */
export function canWrite({ properties }: { properties: WriteProperties }): boolean {
  return Boolean(properties.write || properties.writeWithoutResponse)
}

/** How a device chooser ends when the user closes it. */
export function isChooserCancel(error: unknown): boolean {
  return error instanceof Error && error.name === 'NotFoundError'
}
