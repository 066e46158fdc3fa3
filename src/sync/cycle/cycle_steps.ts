import { attempt } from '../../attempt.js'
import { formatLocalIsoDate, NEVER_EDITED, STORAGE_KEYS } from '../../domain/index.js'
import { type DocumentField, isDocumentField } from '../../store/disk/collections.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { REST_PATH } from '../connection/backend_url.js'
import { storeAuthService } from '../connection/store_auth.js'
import { syncMembersWithCloud } from '../members/member_sync.js'
import { hasLocalStockDelta } from '../pending/pending_changes.js'
import { areProductsDirty, hasUnsent, hasUnsentProducts, isDirty } from '../pending/unsent.js'
import { pullStoreCatalogAndLpbFromCloud } from '../pull/catalog_pull.js'
import { pullAttendanceFromCloud, pullKasbonFromCloud, pullReceiptsFromCloud } from '../pull/document_pulls.js'
import { pullClosings, pullSettledClaims } from '../pull/done_elsewhere.js'
import { pullLostRecords, pullOthersRefunds } from '../pull/missing_records.js'
import { pullEmployeesFromCloud } from '../pull/people_pull.js'
import { pullOtherTerminalTransactions } from '../pull/sales_pull.js'
import { sweepBuiltInCatalog } from '../push/catalog_sweep.js'
import { pushDocuments, selectDocuments, withoutEarlyMovements } from '../push/document_push.js'
import { documentTables } from '../push/document_tables.js'
import { pushEmployeesToCloud } from '../push/people_push.js'
import { settleReceiptVoids } from '../push/receipt_voids.js'
import { compareRestoredDocuments, restoredAt, restoredUntil } from '../push/restored_documents.js'
import { pushStoreSettingsToCloud } from '../push/store_row.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { pushProductsToCloud } from '../stock/product_push.js'
import { reconcileInTurn, STOCK_RECON } from '../stock/reconcile.js'
import { STORE_CHANGED, type SyncLink } from './sync_link.js'

export interface Cycle {
  link: SyncLink
  isFullUpload: boolean
  isPulling: boolean
  /** Started by a start or a sign-in, several times a day, and not asked for. */
  isRoutine?: boolean
  /** The ids of the records that have arrived, by their kind. */
  sent: Partial<Record<DocumentField, Set<string>>>
  /** Whether a batch was full, so that more records are waiting. */
  hasBacklog: boolean
  /** The kinds whose restored documents this cycle has compared with their rows. */
  compared?: readonly DocumentField[]
}

const PULL_FAILED = '[Sync] Pull gagal:'

/** What the owner looks for in the evening, and the other till before it takes money. No payment comes before its debt. */
const NEWS: readonly DocumentField[] = [
  'transactions',
  'returns',
  'expenses',
  'cashDrops',
  'klerkHistory',
  'kasbonRecords',
  'kasbonPayments',
]

/**
 * The order counts: news before whatever takes long, and the staff, who have to sign in at a new tablet; stock before
 * products, every pull before its push.
 */
const STEPS = [
  renewToken,
  healStoreIds,
  sendNews,
  syncEmployees,
  pullCatalog,
  ({ link }: Cycle) => settleReceiptVoids(link),
  reconcileStock,
  pushProducts,
  ({ link }: Cycle) => sweepBuiltInCatalog(link),
  pullSales,
  pullRefunds,
  pullDoneElsewhere,
  ({ link }: Cycle) => pullLostRecords(link),
  compareRestored,
  syncDocuments,
  syncMembers,
  pushSettings,
]

/** A step that fails adds to the link's errors and stops no other. */
export async function runSteps(cycle: Cycle): Promise<void> {
  const { link } = cycle
  for (const step of STEPS) {
    if (!link.isCurrent) return link.fail('store', STORE_CHANGED)
    link.stayOnMirror()
    await step(cycle)
  }
}

async function renewToken({ link, isFullUpload }: Cycle): Promise<void> {
  const url = `${link.client.getActiveConfig().url}${REST_PATH}products`
  if (storeAuthService.currentToken(url)) return
  await attempt('[Sync] Sesi toko gagal diperbarui:', () => storeAuthService.silentLogin(url, isFullUpload))
}

async function healStoreIds({ link: { storeId }, isFullUpload }: Cycle): Promise<void> {
  if (pos.settings.storeId !== storeId) {
    pos.settings.storeId = storeId
    await pos.saveSettings(false)
  }
  // Healing reads the whole history, which the cycle after each sale can't afford.
  if (isFullUpload || pos.products.some(({ id, isActive }) => isActive && !id.includes(storeId))) {
    await pos.batch(() => void pos.normalizeAndHealStoreCatalog(storeId))
  }
}

/** The reconciliation brings what has changed by its time. The whole catalogue is only read to mend what has escaped it. */
async function pullCatalog({ link, isFullUpload, isRoutine }: Cycle): Promise<void> {
  const key = STORAGE_KEYS.CATALOG_BOOTSTRAPPED_PREFIX + link.storeId
  const readOn = pos.products.length > 0 && readStorageItem(key)
  if (readOn && !isFullUpload) return
  const today = formatLocalIsoDate()
  if (isRoutine && readOn === today) return attempt(PULL_FAILED, () => pullReceiptsFromCloud(link))
  const isRead = await pullStoreCatalogAndLpbFromCloud(link.client, link.storeId)
  if (link.isCurrent) writeStorageItem(key, isRead ? today : '1')
}

async function reconcileStock({ link, isPulling }: Cycle): Promise<void> {
  const hasMoved = () => hasLocalStockDelta(link.storeId) || hasUnsentProducts()
  const isDue = isPulling || areProductsDirty() || hasUnsent('transactions', 'mutations', 'returns', 'lpbRecords')
  if (link.isMirror || !(isDue || hasMoved()) || (await reconcileInTurn(link))) return
  const movements = selectDocuments(link, 'mutations', false)
  if (hasMoved() || withoutEarlyMovements(link, movements).length < movements.length) {
    link.fail('stock_delta', STOCK_RECON.lastError || 'Rekonsiliasi stok cloud tertunda')
  }
}

async function pushProducts({ link, isFullUpload }: Cycle): Promise<void> {
  if (!isFullUpload && !areProductsDirty()) return
  // Sent unread, a product's new cost would bring its old price over the other till's new one.
  if (!link.isMirror && STOCK_RECON.lastError) return
  try {
    await pushProductsToCloud(link, isFullUpload)
  } catch (error) {
    link.fail('products', getErrorMessage(error))
    console.warn('Tabel products gagal sync:', error)
  }
}

async function pullSales({ link, isPulling, isFullUpload }: Cycle): Promise<void> {
  if (isPulling)
    await attempt(PULL_FAILED, () => pullOtherTerminalTransactions(link.client, link.storeId, isFullUpload))
}

async function pullRefunds({ link, isPulling }: Cycle): Promise<void> {
  if (isPulling) await attempt(PULL_FAILED, () => pullOthersRefunds(link))
}

async function pullDoneElsewhere({ link, isPulling }: Cycle): Promise<void> {
  if (!isPulling) return
  await attempt(PULL_FAILED, () => pullSettledClaims(link))
  await attempt(PULL_FAILED, () => pullClosings(link))
}

async function compareRestored(cycle: Cycle): Promise<void> {
  cycle.compared = await compareRestoredDocuments(cycle.link)
}

/** The order in which documents are sent, and what is pulled right before each kind. */
const PULLED_BEFORE: Record<DocumentField, ((cycle: Cycle) => Promise<void>) | undefined> = {
  transactions: undefined,
  klerkHistory: undefined,
  mutations: undefined,
  returns: undefined,
  lpbRecords: undefined,
  wasteRecords: undefined,
  supplierReturns: undefined,
  repackLogs: undefined,
  expenses: undefined,
  cashDrops: undefined,
  attendance: pullAttendance,
  kasbonRecords: pullKasbon,
  kasbonPayments: undefined,
}

async function syncDocuments(cycle: Cycle): Promise<void> {
  for (const field of Object.keys(PULLED_BEFORE).filter(isDocumentField)) {
    await PULLED_BEFORE[field]?.(cycle)
    await push(cycle, field)
  }
  pos._kasbonDirty = hasUnsent('kasbonRecords', 'kasbonPayments')
}

async function pullAttendance({ isPulling, link }: Cycle): Promise<void> {
  if (isPulling || hasUnsent('attendance')) await attempt(PULL_FAILED, () => pullAttendanceFromCloud(link))
}

async function pullKasbon({ isPulling, isFullUpload, link }: Cycle): Promise<void> {
  const isDue = isPulling || pos._kasbonDirty || hasUnsent('kasbonRecords', 'kasbonPayments')
  if (isDue) await attempt(PULL_FAILED, () => pullKasbonFromCloud(link, isFullUpload))
}

async function syncMembers({ link, isPulling, isFullUpload }: Cycle): Promise<void> {
  if (isPulling || isFullUpload || isDirty('_membersDirty')) await syncMembersWithCloud(link, isFullUpload)
}

async function syncEmployees({ link, isPulling, isFullUpload }: Cycle): Promise<void> {
  try {
    if (isPulling || isDirty('_employeesDirty')) await pullEmployeesFromCloud(link)
  } catch (error) {
    console.warn(PULL_FAILED, error)
    // Sent unseen, the placeholder of a new device would overwrite the store's real owner.
    if (pos.employees.some(({ updatedAt }) => updatedAt === NEVER_EDITED))
      return link.fail('employees', getErrorMessage(error))
  }
  if (isFullUpload || isDirty('_employeesDirty')) await pushEmployeesToCloud(link)
}

async function pushSettings({ link, isFullUpload }: Cycle): Promise<void> {
  if (isDirty('_settingsDirty') || (isFullUpload && link.isMirror)) await pushStoreSettingsToCloud(link)
}

/** What people have just made never waits for a catalogue, a history or a restore's old documents to be read. */
export async function sendNews(cycle: Cycle): Promise<void> {
  const { link } = cycle
  // Asked for each kind: a restore may come while the one before is on its way.
  for (const field of NEWS) {
    if (hasUnsent(field)) await PULLED_BEFORE[field]?.({ ...cycle, isFullUpload: false })
    await send(cycle, field, selectDocuments(link, field, false, await restoredAt(link)))
  }
}

async function push(cycle: Cycle, field: DocumentField): Promise<void> {
  const { link, isFullUpload, compared = [] } = cycle
  // The news have gone already, but for what a pull or a restore has brought.
  if (NEWS.includes(field) && !PULLED_BEFORE[field] && !isFullUpload && compared.length === 0) return
  // Asked at each push: a restore may have come, or the primary come back, since the cycle began.
  const heldUntil = compared.includes(field) ? 0 : await restoredUntil(link, field)
  await send(cycle, field, selectDocuments(link, field, isFullUpload, heldUntil))
}

async function send(cycle: Cycle, field: DocumentField, batch: string[]): Promise<void> {
  const { link, sent, isFullUpload } = cycle
  const arrived = await pushDocuments(link, field, field === 'mutations' ? withoutEarlyMovements(link, batch) : batch)
  sent[field] = new Set([...(sent[field] ?? []), ...arrived])
  cycle.hasBacklog ||= !isFullUpload && arrived.length > 0 && batch.length === documentTables[field].cap
}
