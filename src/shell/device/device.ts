/*
 * Gives the till one way to reach the device, in the Android shell or in a plain browser. Requests
 * to the shell run inside `attempt`, labelled with a shared tag, and its functions are called on
 * the object they belong to, so they keep their `this`. Vibration and network news have a browser
 * fallback; the other requests are skipped without a shell. `init` sets all of it going without
 * waiting, and the back button leads to `goBack` unless a caller brings its own handler.
 */
import { attempt } from '../../attempt.js'
import { callGlobal } from '../../globals.js'
import { closeTopLayer } from '../dialogs/layers.js'
import { optional } from '../page_elements.js'

/** What the Android app shell puts on the page's global object under `VelmoranShell`. A browser has none of it. */
export interface AppShell {
  isNative?: () => boolean
  haptics?: {
    impact?: (strength: 'light' | 'medium' | 'heavy') => unknown
    notify?: (kind: 'success' | 'warning') => unknown
  }
  keepAwake?: { on?: () => unknown; off?: () => unknown }
  statusBar?: { background?: (color: string) => unknown; style?: (style: 'light' | 'dark') => unknown }
  onBackButton?: (handler: () => void) => unknown
  onNetwork?: (handler: (status: { connected: boolean }) => void) => unknown
}

declare global {
  var VelmoranShell: AppShell | undefined
}

const TAG = '[NativeDevice]'

export function isNativeApp(): boolean {
  return globalThis.VelmoranShell?.isNative?.() === true
}

/** The device around the till: screen, status bar, back button, vibration. Everything missing is skipped. */
export class NativeDeviceService {
  static #instance: NativeDeviceService | undefined

  /**
   * The milliseconds serve only the browser. The shell gets the name and decides for itself how
   * that feels.
   */
  readonly haptic = {
    light: () => impact('light', 15),
    medium: () => impact('medium', 30),
    heavy: () => impact('heavy', 50),
    success: () => notify('success', [20, 50, 40]),
    warning: () => notify('warning', [40, 40, 40]),
  }

  static getInstance(): NativeDeviceService {
    NativeDeviceService.#instance ??= new NativeDeviceService()
    return NativeDeviceService.#instance
  }

  isAvailable(): boolean {
    return globalThis.VelmoranShell !== undefined
  }

  getPlugin<Name extends keyof AppShell>(name: Name): AppShell[Name] | undefined {
    return globalThis.VelmoranShell?.[name]
  }

  async enableKeepAwake(): Promise<void> {
    const keepAwake = this.getPlugin('keepAwake')
    // Leaves early so that the success message below isn't logged where there is nothing to switch
    // on.
    if (!keepAwake?.on) return
    await attempt(`${TAG} KeepAwake warning:`, async () => {
      // The type checker doesn't carry the check above into this callback, hence the second `?.`.
      // The message waits for the promise and is not reached if it rejects.
      await keepAwake.on?.()
      console.log('[NativeDevice] ⚡ KeepAwake diaktifkan: Layar kasir standby menyala.')
    })
  }

  async disableKeepAwake(): Promise<void> {
    const keepAwake = this.getPlugin('keepAwake')
    if (!keepAwake?.off) return
    await attempt(TAG, async () => {
      await keepAwake.off?.()
      console.log('[NativeDevice] KeepAwake dinonaktifkan: Layar dapat beristirahat.')
    })
  }

  async setupStatusBar(): Promise<void> {
    const statusBar = this.getPlugin('statusBar')
    await attempt(TAG, () => statusBar?.background?.('#FFFFFF'))
    await attempt(TAG, () => statusBar?.style?.('light'))
  }

  /** Without a handler of its own, the back button closes what lies on top, or asks before leaving the till. */
  setupHardwareBackButton(handler: () => void = goBack): void {
    void attempt(TAG, () => globalThis.VelmoranShell?.onBackButton?.(handler))
  }

  monitorNetworkNative(onChange: (connected: boolean) => void): void {
    const shell = globalThis.VelmoranShell
    if (shell?.onNetwork) {
      // The shell sends a status object; listeners here get the bare boolean, the same as from the
      // window events below.
      void attempt(TAG, () => shell.onNetwork?.(({ connected }) => onChange(connected)))
      return
    }
    // Used only without the shell's function. No first state is reported, and each call adds
    // another pair of listeners that stays.
    window.addEventListener('online', () => onChange(true))
    window.addEventListener('offline', () => onChange(false))
  }

  initNetworkMonitoring(): void {
    this.monitorNetworkNative((connected) => {
      console.log('[NativeDevice] Status Jaringan:', connected ? 'Online' : 'Offline')
    })
  }

  setupBackButtonHandler(): void {
    this.setupHardwareBackButton()
  }

  init(): void {
    // Neither promise is awaited: `init` returns while the screen and the status bar may still be
    // at work.
    void this.enableKeepAwake()
    void this.setupStatusBar()
    this.initNetworkMonitoring()
    this.setupBackButtonHandler()
  }
}

export const nativeDeviceService = NativeDeviceService.getInstance()

function goBack(): void {
  // The order matters: with the error screen up, no layer is closed and no question asked.
  // Otherwise the exit question comes only when there was no layer left to close.
  if (!optional('clean-slate-error') && !closeTopLayer()) callGlobal('openExitModal')
}

function impact(strength: 'light' | 'medium' | 'heavy', pulseMs: number): void {
  const haptics = globalThis.VelmoranShell?.haptics
  // Decided for each function, not for the shell as a whole: an app with `impact` but no `notify`
  // takes the light touch and leaves the success pattern to the browser.
  void attempt(TAG, () => (haptics?.impact ? haptics.impact(strength) : navigator.vibrate?.(pulseMs)))
}

function notify(kind: 'success' | 'warning', pattern: number[]): void {
  const haptics = globalThis.VelmoranShell?.haptics
  void attempt(TAG, () => (haptics?.notify ? haptics.notify(kind) : navigator.vibrate?.(pattern)))
}
