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
import { renderAllDashboardViews } from '../frame/tabs.js'
import { showToast } from '../ui/toast.js'
import { loadFromEndpoints } from './cascade.js'
import { type HeldStore, heldStore, holdStore } from './held_store.js'
import { INCOMPLETE, showFigures, showLoadNotice } from './load_notice.js'
import { readLocalRecords } from './local_records.js'
import type { StoreRemoteBundle } from './remote_bundle.js'
import { writeSnapshot } from './snapshot.js'

const NO_ANSWER = 'Server tidak merespons, menampilkan data tersimpan.'
const OFFLINE = 'Koneksi offline, menampilkan data lokal tersimpan.'
const NOTHING_LOADED = 'Data toko belum dapat dimuat. Periksa koneksi internet lalu coba lagi.'
const MIRROR_NEEDS_PIN = 'Server utama tidak merespons. Kunci layar lalu masuk dengan PIN untuk membaca Cloud Mirror.'

/** The load that runs for a store, and the one more that is wanted after it. */
interface Turn {
  done: Promise<void>
  next?: { isManual: boolean } | undefined
}

const turns = new WeakMap<HeldStore, Turn>()

/** Loads and redraws. One sale is many changes, so whatever is asked for during a load is done once, after it. */
export async function fetchDashboardData(isManual = false): Promise<void> {
  if (!staysSignedIn()) return
  const store = storeToLoad()
  const running = turns.get(store)
  const turn: Turn = running ?? { done: Promise.resolve() }
  turn.next = { isManual: isManual || turn.next?.isManual === true }
  if (!running) {
    turns.set(store, turn)
    turn.done = takeTurns(store, turn)
  }
  return turn.done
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

async function takeTurns(store: HeldStore, turn: Turn): Promise<void> {
  try {
    while (turn.next && !store.isReleased) {
      const { isManual } = turn.next
      turn.next = undefined
      await load(store, isManual)
    }
  } finally {
    turns.delete(store)
    if (!store.isReleased) endSyncing()
  }
}

async function load(store: HeldStore, isManual: boolean): Promise<void> {
  const { storeId } = store
  showSyncing()
  if (isManual) store.rereadSalesSince(0)
  if (isAccessedFromVel()) {
    store.local = await readLocalRecords(storeId, isManual ? undefined : store.local?.lists)
    if (store.isReleased) return
    draw(store, 'local')
  }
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
  if (store.local) writeSnapshot(store.storeId, dashboardData)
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
