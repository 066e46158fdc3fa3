import { publish } from '../globals.js'
import { startNativeBluetoothBridge } from '../printing/drivers/native_ble_bridge.js'
import { AppBootstrapService } from '../shell/bootstrap.js'
import { SystemStatusService } from '../shell/frame/status_indicators.js'
import { installAlertToastOverride } from '../shell/notices/toast.js'
import { endVisitOfClosedTab, isOwnerPage } from '../store/disk/owner_session.js'
import { authStore } from '../store/live/auth_store.js'
import { posStore } from '../store/live/cart_store.js'
import { followMirrors } from '../store/state/loading/pos_load.js'
import { startSealingPins } from '../store/state/pin_sealer.js'
import { pos } from '../store/state/pos.js'
import { publishEngineGlobals } from './engine_globals.js'

/** Brings the state and the services of this device to life, on both pages. The order matters. */
export function startEngine(): void {
  publishEngineGlobals()
  endVisitOfClosedTab()
  loadDevice()
  publish('engine', { pos })
  void startSealingPins(pos)
  installAlertToastOverride()
  startNativeBluetoothBridge()
  SystemStatusService.updateClock()
  setInterval(SystemStatusService.updateClock, 1_000)
}

/** Fills the stores with what the device remembers. */
export function loadDevice(): void {
  // A device that serves a new store is emptied before anything reads it.
  AppBootstrapService.initBootstrap()
  authStore.restoreState()
  posStore.startPersisting()
  // The owner page reads the object store itself, after its gate, and must repair nothing under an open till.
  if (isOwnerPage()) {
    pos.initData()
    followMirrors(pos)
  } else pos.start()
}
