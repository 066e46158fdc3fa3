import { formatDottedTimeWithSeconds, sumBy } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { isOnline } from '../../sync/connection/online.js'
import { endSyncing, showSyncing, updateOwnerCloudIndicator } from '../access/cloud_indicator.js'
import { mirrorEndpoint, tokenAt } from '../access/endpoint.js'
import { isAccessedFromVel } from '../access/mode.js'
import { followEndpoints } from '../access/realtime.js'
import { isOwnerAuthenticated } from '../access/session.js'
import { getActiveStoreId } from '../access/store_identity.js'
import { dashboardData } from '../data/state.js'
import { renderAllDashboardViews } from '../frame/redraw.js'
import { showToast } from '../ui/toast.js'
import { loadChangedRows, loadFromEndpoints, loadFromPrimary, type RemoteAnswer } from './cascade.js'
import { type ChangedRows, takeChanges } from './changes.js'
import { type HeldStore, heldStore, holdStore } from './held_store.js'
import { INCOMPLETE, showFigures, showLoadNotice } from './load_notice.js'
import { readLocalRecords } from './local_records.js'
import { Reloads, type Wanted } from './reloads.js'
import { writeOwnerSnapshot } from './snapshot.js'

const NO_ANSWER = 'Server tidak merespons, menampilkan data tersimpan.'
const OFFLINE = 'Koneksi offline, menampilkan data lokal tersimpan.'
const MIRROR_TOO =
  'Server utama tidak merespons. Angka di bawah adalah data terakhir, ditambah yang ada di Cloud Mirror.'
const MIRROR_ONLY = 'Server utama tidak merespons. Angka di bawah hanya dari Cloud Mirror dan mungkin belum lengkap.'
const MIRROR_EMPTY = 'Server utama tidak merespons, dan Cloud Mirror tidak memiliki data toko ini.'
const NOTHING_LOADED = 'Data toko belum dapat dimuat. Periksa koneksi internet lalu coba lagi.'
const MIRROR_NEEDS_PIN = 'Server utama tidak merespons. Kunci layar lalu masuk dengan PIN untuk membaca Cloud Mirror.'

/** Reading the rows of more changes takes longer than reading all lists. */
const MOST_CHANGES = 500

/** Each source takes its own turns: a sale at the till next door doesn't wait for a backend that is slow to answer. */
const device = new Reloads(loadFromDevice)
const backend = new Reloads(loadFromBackend)

/** Reads the active store from this device and from the backend, and redraws after each. */
export async function fetchDashboardData(isManual = false): Promise<void> {
  if (!staysSignedIn()) return
  const store = storeToLoad()
  showSyncing()
  try {
    if (isAccessedFromVel()) await device.ask(store, { isManual })
    await backend.ask(store, { isManual })
  } finally {
    endOnceQuiet(store)
  }
}

/** For what the till next door has saved. The backend tells of its own changes. */
export async function reloadFromDevice(): Promise<void> {
  const store = heldStore()
  if (!store || !isAccessedFromVel() || !staysSignedIn()) return
  await device.ask(store)
  endOnceQuiet(store)
}

/** Reads what the backend has told of, and no more while that is enough. */
export async function loadChanges(): Promise<void> {
  const store = heldStore()
  if (!store || !staysSignedIn()) return
  await backend.ask(store, { isForChanges: true })
  endOnceQuiet(store)
}

/** Called after each load, since any of them may be the last to end. */
function endOnceQuiet(store: HeldStore): void {
  if (!store.isReleased && !device.isBusyWith(store) && !backend.isBusyWith(store)) endSyncing()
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

async function loadFromDevice(store: HeldStore, { isManual }: Wanted): Promise<void> {
  for await (const records of readLocalRecords(store.storeId, isManual ? undefined : store.local?.lists)) {
    if (store.isReleased) return
    if (store.local && !records.isWhole) continue
    store.local = records
    draw(store)
  }
}

async function loadFromBackend(store: HeldStore, { isManual = false, isForChanges = false }: Wanted): Promise<void> {
  const { storeId } = store
  const changes = takeChanges()
  if (isForChanges && (await takeChangedRows(store, changes))) return

  showSyncing()
  const wasOnline = isOnline()
  const answer = wasOnline ? await store.readRemote((since) => loadFromEndpoints(storeId, since)) : null
  if (store.isReleased || !staysSignedIn()) return
  if (answer) showAnswer(store, answer, isManual)
  else {
    showFailure(store, wasOnline ? NO_ANSWER : OFFLINE)
    if (isManual && wasOnline) showToast(NO_ANSWER, 'warning', 3_000)
    else if (isManual) showToast(OFFLINE, 'info', 3_000)
  }
  if (wasOnline && !store.isKnown) await waitForPrimary(store)
}

/** A primary that always takes four seconds would otherwise leave the page empty for good. */
async function waitForPrimary(store: HeldStore): Promise<void> {
  const answer = await store.readRemote((since) => loadFromPrimary(store.storeId, since))
  if (answer && !store.isReleased && staysSignedIn()) showAnswer(store, answer, false)
}

/** Answers whether the page is up to date by that. */
async function takeChangedRows(store: HeldStore, changes: ChangedRows): Promise<boolean> {
  if (!store.isFollowing || sumBy([...changes.values()], ({ size }) => size) > MOST_CHANGES) return false
  const rows = await loadChangedRows(store.storeId, changes)
  if (!rows || store.isReleased) return store.isReleased
  store.takeChanges(changes, rows)
  draw(store)
  return true
}

function showAnswer(store: HeldStore, answer: RemoteAnswer, isManual: boolean): void {
  draw(store)
  if (store.local) writeOwnerSnapshot(store.storeId, dashboardData)
  followEndpoints(store.storeId)
  updateOwnerCloudIndicator(true, answer.isOfMirror ? 'Cloud Mirror' : 'Live')
  const doubt = doubtAbout(store, answer)
  showLoadNotice(doubt)
  if (isManual && doubt) showToast(doubt, 'warning')
  else if (isManual) {
    showToast(`Sinkronisasi Portal Owner Berhasil (${formatDottedTimeWithSeconds(new Date())})`, 'success', 2_500)
  }
}

/** Whose figures they are, unless they are the primary's and whole. */
function doubtAbout(store: HeldStore, { isOfMirror, incomplete }: RemoteAnswer): string {
  if (!store.isKnown) return MIRROR_EMPTY
  if (isOfMirror) return store.local || store.primary ? MIRROR_TOO : MIRROR_ONLY
  return incomplete.size > 0 || store.lacksChosenPeriod ? INCOMPLETE : ''
}

function showFailure(store: HeldStore, reason: string): void {
  updateOwnerCloudIndicator(false)
  if (store.isKnown) return showLoadNotice(store.lacksChosenPeriod ? `${reason} ${INCOMPLETE}` : reason)
  showFigures('unknown')
  const lacksToken = reason === NO_ANSWER && !tokenAt(mirrorEndpoint(), store.storeId)
  showLoadNotice(lacksToken ? MIRROR_NEEDS_PIN : NOTHING_LOADED)
}

function draw(store: HeldStore): void {
  store.show()
  showFigures(!store.isKnown ? 'unknown' : store.local?.isWhole === false ? 'today' : 'known')
  renderAllDashboardViews()
}

/** A token may run out or be refused at any time; the gate then takes the figures away. */
function staysSignedIn(): boolean {
  if (isOwnerAuthenticated()) return true
  if (heldStore()) callGlobal('checkOwnerPinAuth')
  return false
}
