/*
 * Lets the till use the screen, status bar, back button and vibration of an Android shell without
 * asking first whether there is one. The shell is looked up anew on each call, so nothing here
 * holds on to it. Requests pass through `quietly`, which drops their errors; only switching
 * keep-awake on reports its own. Vibration and network changes fall back to the browser's own
 * functions, while the rest does nothing there. `init` starts everything once the page wants it,
 * and a back press ends in `goBack`.
 */
import { callGlobal } from '../globals.js'
import { dismissOverlay, topmostOverlay } from './overlays.js'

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

export function isNativeApp(): boolean {
  // Anything but a plain `true` counts as no: a missing shell, a missing function, or another
  // truthy value.
  return globalThis.VelmoranShell?.isNative?.() === true
}

/** The device around the till: screen, status bar, back button, vibration. Everything missing is skipped. */
export class NativeDeviceService {
  static #instance: NativeDeviceService | undefined

  readonly haptic = {
    light: () => vibrate(15, (shell) => shell.haptics?.impact, 'light'),
    medium: () => vibrate(30, (shell) => shell.haptics?.impact, 'medium'),
    heavy: () => vibrate(50, (shell) => shell.haptics?.impact, 'heavy'),
    // In the browser the numbers alternate between buzz and pause: 20 ms on, 50 ms off, 40 ms on.
    // The shell is given only the name.
    success: () => vibrate([20, 50, 40], (shell) => shell.haptics?.notify, 'success'),
    warning: () => vibrate([40, 40, 40], (shell) => shell.haptics?.notify, 'warning'),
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
    const { on } = this.getPlugin('keepAwake') ?? {}
    if (!on) return
    try {
      await on()
      console.log('[NativeDevice] ⚡ KeepAwake diaktifkan: Layar kasir standby menyala.')
    } catch (error) {
      console.warn('[NativeDevice] KeepAwake warning:', error)
    }
  }

  async disableKeepAwake(): Promise<void> {
    const { off } = this.getPlugin('keepAwake') ?? {}
    if (!off) return
    await quietly(off)
    console.log('[NativeDevice] KeepAwake dinonaktifkan: Layar dapat beristirahat.')
  }

  async setupStatusBar(): Promise<void> {
    const statusBar = this.getPlugin('statusBar')
    // Two separate calls, so a background that fails doesn't keep the style from being set.
    await quietly(() => statusBar?.background?.('#FFFFFF'))
    await quietly(() => statusBar?.style?.('light'))
  }

  /** Without a handler of its own, the back button closes the topmost dialog, or asks before leaving the till. */
  setupHardwareBackButton(handler: () => void = goBack): void {
    // `quietly` runs its function up to the first await at once, so the handler is handed over
    // before this method returns.
    void quietly(() => this.getPlugin('onBackButton')?.(handler))
  }

  monitorNetworkNative(onChange: (connected: boolean) => void): void {
    const onNetwork = this.getPlugin('onNetwork')
    // Either the shell or the window reports, not both; otherwise one change could be told twice.
    if (onNetwork) {
      void quietly(() => onNetwork(({ connected }) => onChange(connected)))
      return
    }
    // Only changes are told, not the state at the start. The listeners stay for the life of the
    // page, and a second call adds a second pair.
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
    void this.enableKeepAwake()
    void this.setupStatusBar()
    this.initNetworkMonitoring()
    this.setupBackButtonHandler()
  }
}

export const nativeDeviceService = NativeDeviceService.getInstance()

function goBack(): void {
  const root = document.getElementById('modal-container')
  // With the error screen up, or without the container, the press does nothing at all: no dialog
  // closes and no question comes.
  if (document.getElementById('clean-slate-error') || !root) return
  const overlay = topmostOverlay(root)
  if (overlay) dismissOverlay(overlay, 'back')
  else callGlobal('openExitModal')
}

function vibrate<Kind>(
  pattern: number | number[],
  find: (shell: AppShell) => ((kind: Kind) => unknown) | undefined,
  kind: Kind,
): void {
  const native = globalThis.VelmoranShell && find(globalThis.VelmoranShell)
  void quietly(() => (native ? native(kind) : navigator.vibrate?.(pattern)))
}

/** The till works the same when the device can't do what it is asked. */
async function quietly(ask: () => unknown): Promise<void> {
  try {
    await ask()
  } catch {
    // Nothing depends on it.
  }
}
