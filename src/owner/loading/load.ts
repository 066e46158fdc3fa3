import { formatDottedTimeWithSeconds } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { isOnline } from '../../sync/connection/online.js'
import { endSyncing, showSyncing, updateOwnerCloudIndicator } from '../access/cloud_indicator.js'
import { isOnMirror, mirrorEndpoint, tokenAt } from '../access/endpoint.js'
import { isAccessedFromVel } from '../access/mode.js'
import { followEndpoint } from '../access/realtime.js'
import { isOwnerAuthenticated } from '../access/session.js'
import { getActiveStoreId } from '../access/store_identity.js'
import { dashboardData } from '../data/state.js'
import { renderAllDashboardViews } from '../frame/redraw.js'
import { showToast } from '../ui/toast.js'
import { loadFromEndpoints } from './cascade.js'
import { type HeldStore, heldStore, holdStore } from './held_store.js'
import { INCOMPLETE, showFigures, showLoadNotice } from './load_notice.js'
import { readLocalRecords } from './local_records.js'
import { Reloads } from './reloads.js'
import type { StoreRemoteBundle } from './remote_bundle.js'
import { writeOwnerSnapshot } from './snapshot.js'

const NO_ANSWER = 'Server tidak merespons, menampilkan data tersimpan.'
const OFFLINE = 'Koneksi offline, menampilkan data lokal tersimpan.'
const NOTHING_LOADED = 'Data toko belum dapat dimuat. Periksa koneksi internet lalu coba lagi.'
const MIRROR_NEEDS_PIN = 'Server utama tidak merespons. Kunci layar lalu masuk dengan PIN untuk membaca Cloud Mirror.'

/** Each source takes its own turns: a sale at the till next door doesn't wait for a backend that is slow to answer. */
const device = new Reloads(loadFromDevice)
const backend = new Reloads(loadFromBackend)

/** Reads the active store from this device and from the backend, and redraws after each. */
export async function fetchDashboardData(isManual = false): Promise<void> {
  if (!staysSignedIn()) return
  const store = storeToLoad()
  showSyncing()
  try {
    if (isAccessedFromVel()) await device.ask(store, isManual)
    await backend.ask(store, isManual)
  } finally {
    if (!store.isReleased && !device.isBusyWith(store) && !backend.isBusyWith(store)) endSyncing()
  }
}

function storeToLoad(): HeldStore {
  const [held, storeId] = [heldStore(), getActiveStoreId()]
  if (held?.storeId === storeId) return held
  const store = holdStore(storeId)
  showFigures('loading')
  showLoadNotice('')
  renderAllDashboardViews()
  return store
}

async function loadFromDevice(store: HeldStore, isManual: boolean): Promise<void> {
  store.local = await readLocalRecords(store.storeId, isManual ? undefined : store.local?.lists)
  if (!store.isReleased) draw(store, 'local')
}

async function loadFromBackend(store: HeldStore, isManual: boolean): Promise<void> {
  const { storeId } = store
  showSyncing()
  if (isManual) store.rereadSalesSince(0)
  const wasOnline = isOnline()
  const bundle = wasOnline ? await store.readRemote((reach) => loadFromEndpoints(storeId, reach)) : null
  if (store.isReleased || !staysSignedIn()) return
  if (bundle) return showBundle(store, bundle, isManual)

  showFailure(store, wasOnline ? NO_ANSWER : OFFLINE)
  if (isManual && wasOnline) showToast(NO_ANSWER, 'warning', 3_000)
  else if (isManual) showToast(OFFLINE, 'info', 3_000)
}

function showBundle(store: HeldStore, { incomplete }: StoreRemoteBundle, isManual: boolean): void {
  draw(store, 'remote')
  if (store.local) writeOwnerSnapshot(store.storeId, dashboardData)
  followEndpoint(store.storeId)
  updateOwnerCloudIndicator(true, isOnMirror() ? 'Cloud Mirror' : 'Live')
  const isIncomplete = incomplete.size > 0 || store.lacksChosenPeriod
  showLoadNotice(isIncomplete ? INCOMPLETE : '')
  if (isManual && isIncomplete) showToast(INCOMPLETE, 'warning')
  else if (isManual) {
    showToast(`Sinkronisasi Portal Owner Berhasil (${formatDottedTimeWithSeconds(new Date())})`, 'success', 2_500)
  }
}

function showFailure(store: HeldStore, reason: string): void {
  updateOwnerCloudIndicator(false)
  if (store.local ?? store.remote) return showLoadNotice(store.lacksChosenPeriod ? `${reason} ${INCOMPLETE}` : reason)
  showFigures('unknown')
  const lacksToken = reason === NO_ANSWER && !tokenAt(mirrorEndpoint(), store.storeId)
  showLoadNotice(lacksToken ? MIRROR_NEEDS_PIN : NOTHING_LOADED)
}

function draw(store: HeldStore, latest: 'local' | 'remote'): void {
  store.show(latest)
  showFigures('known')
  renderAllDashboardViews()
}

/** A token may run out or be refused at any time; the gate then takes the figures away. */
function staysSignedIn(): boolean {
  if (isOwnerAuthenticated()) return true
  if (heldStore()) callGlobal('checkOwnerPinAuth')
  return false
}
