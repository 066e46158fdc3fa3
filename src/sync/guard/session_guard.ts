import { attempt } from '../../attempt.js'
import { generateRandomToken, isRealStoreId, STORAGE_KEYS, toPlainRecord, toTrimmedText } from '../../domain/index.js'
import { isNativeApp } from '../../shell/device/device.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { getStoreAccount } from '../account/account_record.js'
import { getActiveSupabaseClient, getEffectiveStoreId } from '../connection/active_endpoint.js'
import { connectionManager } from '../connection/connection_manager.js'
import { getDeviceId } from '../connection/device_id.js'
import { isOnline } from '../connection/online.js'
import type { SupabaseClient } from '../connection/rest_client.js'
import { catchUpWithDevice } from './catch_up.js'
import { startAfresh } from './start_afresh.js'
import { storeChannel } from './store_channel.js'
import { TabLock } from './tab_lock.js'
import { getTerminalSlot, noteSlot, promptSwitchSlot, setTerminalSlot, updateHeaderSlotBadge } from './terminal_slot.js'

const OTHER_TAB = 'Tab Kasir Lain di Browser Ini'
const HANDED_OVER = 'Sesi Kasir Dialihkan ke Tab Lain di Komputer Ini'
const HANDOVER_MS = 150
const ANSWER_MS = 2_000

/** What a tab shows that isn't the till. Only the till's page has it. */
export interface DuplicateTabDialog {
  show(label?: string): void
  hide(): void
  submitPin(): Promise<void>
  giveUp(): void
}

/** Lets one tab of a browser be the store's till: two would work on the same drawer, and each send the same stock. */
export class SessionGuardService {
  dialog: DuplicateTabDialog | undefined
  isLocked = false
  lockReason: string | null = null
  lastHeartbeat = Date.now()
  isPrimaryInstance = false
  /** Another tab is the till, so this one's lists are old. */
  isSteppedDown = false
  isInitialized = false
  currentInstanceId: string | null = null
  /** The store whose lock and channels this page has asked for. */
  activeStoreId: string | null = null
  localTabChannel: BroadcastChannel | null = null
  readonly #lock = new TabLock()
  #starts = 0
  #firstStoreId: string | null = null
  #hearAnswer: (() => void) | undefined

  readonly getTerminalSlot = getTerminalSlot
  readonly setTerminalSlot = setTerminalSlot
  readonly promptSwitchSlot = promptSwitchSlot
  readonly updateHeaderSlotBadge = updateHeaderSlotBadge
  readonly getClient = getActiveSupabaseClient
  readonly isNativeApp = isNativeApp
  readonly getDeviceLabel = getDeviceLabel

  get currentSlot(): string {
    return getTerminalSlot()
  }

  get isLocalTabPrimary(): boolean {
    return this.#lock.isHeld
  }

  /** Whether the page has been the till of another store than the one that is signed in now. */
  get hasServedAnotherStore(): boolean {
    return this.#firstStoreId !== null && this.#firstStoreId !== this.getStoreId()
  }

  getStoreId(): string | null {
    const storeId = getEffectiveStoreId()
    return isRealStoreId(storeId) ? storeId : null
  }

  /** Only the till's start calls it: an owner who looks at figures must not lock the cashier out. */
  async init(force = false): Promise<void> {
    const storeId = this.getStoreId()
    if (this.isInitialized && !force && this.activeStoreId === storeId && this.isPrimaryInstance) return
    if (!this.isInitialized) this.#listen()
    this.isInitialized = true
    this.activeStoreId = storeId
    this.#firstStoreId ??= storeId
    this.currentInstanceId = `${getDeviceId()}-${generateRandomToken(6)}`
    storeChannel.stop()
    const start = ++this.#starts
    const isTill = await this.initLocalTabLock()
    if (start !== this.#starts) return
    if (isTill) await this.claimActiveTerminal()
    else this.#stepDown(OTHER_TAB)
  }

  /** After a sign-in or a logout, the lock and the channels are another store's. */
  async restart(): Promise<void> {
    if (this.isInitialized) await this.init(true)
  }

  async initLocalTabLock(): Promise<boolean> {
    this.initLocalTabChannel()
    if (!isNativeApp()) return this.#lock.acquire(this.getStoreId(), () => this.#doesAnotherTabAnswer())
    this.#lock.hold()
    return true
  }

  initLocalTabChannel(): void {
    if (isNativeApp() || typeof BroadcastChannel === 'undefined') return
    this.localTabChannel?.close()
    this.localTabChannel = null
    // A browser that blocks a site's data refuses the channel, and the lock has to do alone.
    void attempt('[SessionGuard] Local tab channel notice:', () => {
      this.localTabChannel = new BroadcastChannel(`drovi_pos_tab_guard_${this.getStoreId() ?? 'default'}`)
      this.localTabChannel.onmessage = ({ data }) => this.#hearOtherTab(data)
    })
  }

  /** Makes this tab the till, and tells the others to step down. */
  async claimActiveTerminal(client?: SupabaseClient, _storeRow?: unknown, slot = getTerminalSlot()): Promise<void> {
    if (this.isSteppedDown) await catchUpWithDevice()
    this.isSteppedDown = false
    this.isPrimaryInstance = true
    this.dismissAllLockModals()
    if (!this.getStoreId() || this.isStoreLoginModalVisible()) return
    noteSlot(slot)
    this.#tell('LOCAL_TAKEOVER_NOTIFY', { deviceLabel: getDeviceLabel(), slot })
    this.subscribeRealtime(client)
  }

  /** For the owner, whose PIN has been checked. */
  async takeOver(): Promise<void> {
    if (!this.isLocalTabPrimary) {
      this.localTabChannel?.postMessage({ type: 'LOCAL_TAKEOVER_FORCE', newInstanceId: this.currentInstanceId })
      await new Promise((resolve) => setTimeout(resolve, HANDOVER_MS))
      if (!(await this.initLocalTabLock())) this.#lock.hold()
    }
    await this.claimActiveTerminal()
  }

  subscribeRealtime(client?: SupabaseClient): void {
    const storeId = this.getStoreId()
    if (!storeId || !isOnline() || this.isLocked || this.isSteppedDown) return
    void attempt('[SessionGuard] Realtime subscription notice:', () => storeChannel.subscribe(storeId, client))
  }

  setupRealtimeSubscription(client?: SupabaseClient): void {
    this.subscribeRealtime(client)
  }

  stopAllTimers(): void {
    this.#lock.release()
    storeChannel.stop()
  }

  showLocalDuplicateModal(label?: string): void {
    if (!this.isStoreLoginModalVisible()) this.dialog?.show(label)
  }

  dismissAllLockModals(): void {
    this.dialog?.hide()
  }

  async submitEmergencyPinForm(): Promise<void> {
    await this.dialog?.submitPin()
  }

  /** Gives this tab up for another store's login. The device's records stay as they are. */
  closeOrExitTab(): void {
    this.#stepDown(OTHER_TAB)
    this.dialog?.giveUp()
  }

  isStoreLoginModalVisible(): boolean {
    return isShown('modal-activation-lock')
  }

  isSessionLocked(): boolean {
    return this.isLocked
  }

  canTransactOffline(): boolean {
    return !this.isLocked
  }

  getLockReason(): string | null {
    return this.lockReason
  }

  lockSession(reason: string): void {
    Object.assign(this, { isLocked: true, lockReason: reason, isPrimaryInstance: false })
    console.warn(`[SessionGuard] Sesi kasir dikunci: ${reason}`)
  }

  unlockSession(): void {
    Object.assign(this, { isLocked: false, lockReason: null, isPrimaryInstance: true })
    this.updateHeartbeat()
  }

  updateHeartbeat(): void {
    this.lastHeartbeat = Date.now()
  }

  getSessionInfo(): object {
    return {
      storeId: getStoreAccount()?.storeId ?? 'OFFLINE_STORE',
      terminalSlot: getTerminalSlot(),
      deviceId: getDeviceId(),
      deviceLabel: getDeviceLabel(),
      isActive: !this.isLocked,
      isLocked: this.isLocked,
      lastHeartbeat: this.lastHeartbeat,
    }
  }

  #listen(): void {
    const claimAgain = () => {
      if (this.isPrimaryInstance && !document.hidden) void this.claimActiveTerminal()
    }
    for (const type of ['online', 'focus']) window.addEventListener(type, claimAgain)
    document.addEventListener('visibilitychange', claimAgain)
    // A channel that stayed on the mirror wouldn't hear the devices that are back on the primary.
    connectionManager.onModeChange(() => this.isPrimaryInstance && this.subscribeRealtime())
    window.addEventListener('storage', ({ key }) => {
      if (key === STORAGE_KEYS.LICENSE && this.#hasLostItsStore()) startAfresh()
    })
  }

  #hasLostItsStore(): boolean {
    return (getStoreAccount()?.storeId ?? null) !== this.activeStoreId
  }

  /** A till that is too busy to answer in time steps down when it hears of this tab's claim. */
  #doesAnotherTabAnswer(): Promise<boolean> {
    return new Promise((resolve) => {
      this.#hearAnswer = () => resolve(true)
      this.#tell('PING_ACTIVE_TAB')
      setTimeout(resolve, ANSWER_MS, false)
    })
  }

  #tell(type: string, details = {}): void {
    this.localTabChannel?.postMessage({ type, instanceId: this.currentInstanceId, ...details })
  }

  #hearOtherTab(message: unknown): void {
    const { type, instanceId, newInstanceId, deviceLabel } = toPlainRecord(message)
    if (type === 'PING_ACTIVE_TAB' && this.isLocalTabPrimary)
      this.#tell('PONG_ACTIVE_TAB', { deviceLabel: getDeviceLabel() })
    if (type === 'PONG_ACTIVE_TAB') this.#hearAnswer?.()
    if (type === 'LOCAL_TAKEOVER_FORCE' && newInstanceId !== this.currentInstanceId) this.#stepDown(HANDED_OVER)
    // A tab that has stepped down keeps the first reason on its screen.
    if (type !== 'LOCAL_TAKEOVER_NOTIFY' || instanceId === this.currentInstanceId || this.isSteppedDown) return
    this.#stepDown(toTrimmedText(deviceLabel) || OTHER_TAB)
  }

  #stepDown(label: string): void {
    this.stopAllTimers()
    this.isPrimaryInstance = false
    this.isSteppedDown = true
    this.showLocalDuplicateModal(label)
  }
}

export const sessionGuardService = new SessionGuardService()

function getDeviceLabel(): string {
  const width = globalThis.innerWidth || 800
  const handheld = width >= 600 ? 'Tablet' : 'Smartphone'
  if (isNativeApp()) return `${handheld} Kasir (Android APK)`
  return `${width >= 1_024 ? 'Komputer' : handheld} Kasir (Web Browser)`
}
