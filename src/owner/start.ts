import { STORAGE_KEYS } from '../domain/index.js'
import { addPageLayer } from '../shell/dialogs/layers.js'
import { isShown } from '../shell/dialogs/overlays.js'
import { selectWhatGivesWay } from '../shell/field_selection.js'
import { letBackCloseLayers } from '../shell/frame/back_history.js'
import { comesFromTill, dismissSplashScreen } from '../shell/frame/splash.js'
import { optional, writeText } from '../shell/page_elements.js'
import { collections } from '../store/disk/collections.js'
import { removeStorageItem } from '../store/disk/key_value.js'
import { hasStoreLeft, startAfresh } from '../sync/guard/start_afresh.js'
import { autoHealLegacyOwnerSupabaseStorage } from './access/backend_settings.js'
import { initDevBanner } from './access/dev_banner.js'
import { handleOwnerGoogleCallbackFromUrl } from './access/google.js'
import { isAccessedFromVel } from './access/mode.js'
import { enterDashboard, GATE } from './access/pin_gate.js'
import { resumeRealtime } from './access/realtime.js'
import { isOwnerAuthenticated } from './access/session.js'
import { updateOwnerStoreHeader } from './access/store_identity.js'
import { startLiveClock } from './frame/clock.js'
import { closeOwnerMenuPop } from './frame/menus.js'
import { mountOwnerShellToDom } from './frame/mount.js'
import { onChanges } from './loading/changes.js'
import { autoPurgeLegacyDemoData } from './loading/demo_purge.js'
import { LIST_NAMES } from './loading/lists.js'
import { loadChanges, reloadFromDevice } from './loading/load.js'
import { initOwnerTheme } from './ui/theme.js'

const SPLASH_ENDS_MS = 380

/** The till writes one of these with whatever the figures depend on. */
const WATCHED_KEYS: readonly string[] = [...LIST_NAMES.flatMap((name) => collections[name].keys), STORAGE_KEYS.SETTINGS]

export function initOwnerApp(): void {
  initOwnerBootstrap()
  mountOwnerShellToDom()
  addPageLayer({ isOpen: () => isShown('owner-menu-pop'), close: closeOwnerMenuPop })
  letBackCloseLayers()
  selectWhatGivesWay()
  if (isAccessedFromVel()) autoPurgeLegacyDemoData()
  initDevBanner()
  startLiveClock()
  initOwnerTheme()
  updateOwnerStoreHeader()
  onChanges(loadChanges)

  // The gate shows while a ticket from Google is exchanged.
  void handleOwnerGoogleCallbackFromUrl().then((hasSignedIn) => (hasSignedIn ? enterDashboard() : undefined))
  void enterDashboard()
  endSplash()
  window.addEventListener('online', resumeRealtime)
  window.addEventListener('storage', onOtherTabWrote)
  // Back from the till the browser may show the page as it was left, without running its start.
  window.addEventListener('pageshow', ({ persisted }) => void (persisted && enterDashboard()))
}

function initOwnerBootstrap(): void {
  installOwnerGlobalErrorHandler()
  autoHealLegacyOwnerSupabaseStorage()
}

/** An owner far from the shop can read the line out to the support. */
function installOwnerGlobalErrorHandler(): void {
  window.onerror ??= (message, _source, line = 0, column, error) => {
    console.error('[Owner Global Error]', message, 'at line', line, column, error)
    writeText(optional('owner-store-name'), `ERR L${line}: ${String(message).slice(0, 35)}`)
    return false
  }
}

function endSplash(): void {
  if (comesFromTill()) dismissSplashScreen(true)
  else setTimeout(dismissSplashScreen, SPLASH_ENDS_MS)
  removeStorageItem(STORAGE_KEYS.TRANSITION_INSTANT, true)
}

function onOtherTabWrote(event: StorageEvent): void {
  if (hasStoreLeft(event)) return startAfresh()
  const { key } = event
  const isSignedIn = isOwnerAuthenticated()
  // The vendor's console has handed a store over, or somebody else has come to the till next door.
  if (isSignedIn === isShown(GATE)) void enterDashboard()
  else if (isSignedIn && key && isOfFigures(key)) {
    console.log('Menerima pembaruan data kasir lokal:', key)
    void reloadFromDevice()
  }
}

function isOfFigures(key: string): boolean {
  // The stock that the till has agreed with the backend: what is beyond it counts as unsent.
  return WATCHED_KEYS.includes(key) || key.startsWith(STORAGE_KEYS.STOCK_BASELINE_PREFIX)
}
