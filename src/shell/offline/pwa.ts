/*
 * Makes the page installable and looks after its offline copy. At the start `startPwa` listens for
 * the browser's install events, then registers the offline worker in a browser, or clears workers
 * and caches inside the Android app. The browser's offer waits in `PwaService.deferredPrompt`
 * until `triggerInstall` uses it, and while there is none, written steps are shown instead.
 * `forceAppCacheReset` drops the offline copy and reloads, but in a browser it first makes sure
 * that the server answers.
 */
import { attempt } from '../../attempt.js'
import { lookup } from '../../globals.js'
import { isNativeApp } from '../device/device.js'
import { toast } from '../notices/toast.js'
import { optional, setShown, warn } from '../page_elements.js'
import { isServerThere } from './server_reach.js'

/** A browser's offer to install the page. */
interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>
  readonly userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>
}

/**
 * Gives `addEventListener` the type of this event, so that the listener below can store it without
 * a cast.
 */
declare global {
  interface WindowEventMap {
    beforeinstallprompt: InstallPromptEvent
  }
}

const IOS_STEPS = `📱 Cara Instal di iPhone / iPad:
1. Ketuk ikon 'Bagikan' (Share) di browser Safari.
2. Pilih 'Tambah ke Layar Utama' (Add to Home Screen).
3. Ketuk 'Tambah' di pojok kanan atas.`

const INSTALL_STEPS = `📱 Cara Instal Aplikasi:
Buka menu browser (ikon titik tiga ⋮ di kanan atas) lalu pilih menu 'Instal Aplikasi' atau 'Tambahkan ke Layar Utama'.`

const NO_SERVER = 'Server tidak terjangkau. Cache tidak dihapus agar kasir tetap bisa dibuka tanpa internet.'

/** Installing the page as an app, and its offline copy. */
// biome-ignore lint/complexity/noStaticOnlyClass: embedders know it as a class
export class PwaService {
  /**
   * Null until the browser makes an offer, and again once the offer was used or the app installed.
   */
  static deferredPrompt: InstallPromptEvent | null = null

  static readonly init = startPwa
  static readonly clearNativeWebViewServiceWorkerCaches = clearWebViewCaches
  static readonly forceAppCacheReset = forceAppCacheReset
  static readonly triggerInstall = triggerInstall
}

function startPwa(): void {
  window.addEventListener('beforeinstallprompt', (event) => {
    // Holds back the browser's own prompt, so that the offer can be made later from the page's
    // buttons.
    event.preventDefault()
    PwaService.deferredPrompt = event
    offerInstall(true)
  })
  window.addEventListener('appinstalled', () => {
    console.log('[PwaService] Velmoran Duzud berhasil dipasang di perangkat!')
    offerInstall(false)
    PwaService.deferredPrompt = null
  })
  // Browsers leave this out on insecure addresses, such as plain http on a local network. The
  // install listeners above are set by then.
  if (!navigator.serviceWorker) return
  const prepare = isInApp() ? clearWebViewCaches : registerWorker
  // Once the page is complete, its `load` event has passed and a listener for it would never run.
  if (document.readyState === 'complete') void prepare()
  else window.addEventListener('load', prepare, { once: true })
}

/** The Android app brings its own copy of the pages. */
function isInApp(): boolean {
  return isNativeApp() || !location.protocol.startsWith('http')
}

function clearWebViewCaches(): Promise<void> {
  return attempt('[PwaService]', async () => {
    await unregisterWorkers()
    // Takes each cache whose name begins so, whatever its version: 'drovipos-cache-v433' goes, a
    // cache with another beginning stays.
    await deleteCaches('drovipos-cache')
  })
}

async function forceAppCacheReset(): Promise<void> {
  void attempt('[PwaService]', () => toast('Membersihkan cache aplikasi dan memuat ulang...', 'info'))
  // Without its copy and without its server, the till wouldn't open again.
  if (!isInApp() && !(await isServerThere())) return warn(NO_SERVER)
  await attempt('[PwaService] Gagal unregister service worker:', unregisterWorkers)
  await attempt('[PwaService] Gagal menghapus CacheStorage:', deleteCaches)
  location.reload()
}

async function triggerInstall(): Promise<void> {
  const prompt = PwaService.deferredPrompt
  if (!prompt) {
    // The page's own alert is a toast, too short-lived for instructions.
    const show = lookup('originalAlert') ?? alert
    show(/iphone|ipad|ipod/i.test(navigator.userAgent) ? IOS_STEPS : INSTALL_STEPS)
    return
  }
  // A browser takes each offer once.
  PwaService.deferredPrompt = null
  // The offer was cleared before this wait, so a second tap while the browser's dialog is open
  // gets the written steps instead of a second `prompt()` on the same event.
  await prompt.prompt()
  const { outcome } = await prompt.userChoice
  if (outcome !== 'accepted') return
  console.log('[PwaService] User menerima instalasi PWA')
  offerInstall(false)
}

function offerInstall(isOffered: boolean): void {
  for (const id of ['btn-pwa-install', 'btn-drawer-install']) setShown(optional(id), isOffered)
}

async function registerWorker(): Promise<void> {
  try {
    // The path is resolved against the page's address, and by default the worker controls just the
    // directory its script lies in.
    const registration = await navigator.serviceWorker.register('sw.js?v=378')
    console.log('📦 [PWA] Service Worker terdaftar dengan scope:', registration.scope)
    // Without a network there is no newer one to be had.
    registration.update().catch(() => {})
  } catch (error) {
    console.warn('⚠️ [PWA] Service Worker gagal didaftarkan:', error)
  }
}

async function unregisterWorkers(): Promise<void> {
  const registrations = await navigator.serviceWorker.getRegistrations()
  // One worker that can't be unregistered doesn't keep the others from being tried.
  await Promise.allSettled(registrations.map((registration) => registration.unregister()))
}

async function deleteCaches(prefix = ''): Promise<void> {
  const names = await caches.keys()
  await Promise.allSettled(names.filter((name) => name.startsWith(prefix)).map((name) => caches.delete(name)))
}
