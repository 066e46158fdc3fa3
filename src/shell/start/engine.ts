import { publish } from '../../globals.js'
import { authStore } from '../../store/auth_store.js'
import { posStore } from '../../store/cart_store.js'
import { POSStore } from '../../store/pos_state.js'
import { AppBootstrapService } from '../bootstrap.js'
import { SystemStatusService } from '../status_indicators.js'
import { installAlertToastOverride } from '../toast.js'
import { publishEngineGlobals } from './engine_globals.js'

export const pos = new POSStore()

/** Brings the state and the services of this device to life, on both pages. The order matters. */
export function startEngine(): void {
  publishEngineGlobals()
  // A device that serves a new store is emptied before anything reads it.
  AppBootstrapService.initBootstrap()
  authStore.restoreState()
  posStore.startPersisting()
  pos.start()
  publish('engine', { pos })
  installAlertToastOverride()
  SystemStatusService.updateClock()
  setInterval(SystemStatusService.updateClock, 1_000)
}
