import { generateRandomToken, STORAGE_KEYS } from '../../domain/index.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'

const PATIENCE_MS = 350
const BEAT_MS = 3_000
const BEAT_HOLDS_MS = 6_000

/** Which tab of this browser is a store's till. The browser lets go of the lock when the page ends. */
export class TabLock {
  #claim: AbortController | undefined
  #beat: ReturnType<typeof setInterval> | undefined

  get isHeld(): boolean {
    return this.#beat !== undefined
  }

  /** Whether this tab is the till now. Where the browser's lock can't tell, the other tabs are asked. */
  async acquire(storeId: string | null, doesAnotherTabAnswer: () => Promise<boolean>): Promise<boolean> {
    this.release()
    const claim = new AbortController()
    this.#claim = claim
    // A page that comes over plain http has no locks.
    const hasLocks = Boolean(navigator.locks)
    const isGranted = hasLocks && (await request(`drovi_pos_tab_lock_${storeId ?? 'global'}`, claim.signal))
    // After a reload the old page may hold the lock a moment longer, but a duplicated tab has the same id too.
    const isInDoubt = !isGranted && (!hasLocks || wasHeldByThisTab())
    const isTill = isInDoubt ? !(await doesAnotherTabAnswer()) : isGranted
    if (claim.signal.aborted) return false
    if (isTill) this.hold()
    else this.release()
    return this.isHeld
  }

  hold(): void {
    writeStorageItem(STORAGE_KEYS.PRIMARY_TAB_ID, tabId())
    beat()
    this.#beat ??= setInterval(beat, BEAT_MS)
  }

  release(): void {
    this.#claim?.abort()
    clearInterval(this.#beat)
    this.#beat = undefined
  }
}

/** Answers whether the lock came in time. It is waited for, and held, until the signal. */
function request(name: string, signal: AbortSignal): Promise<boolean> {
  const { locks } = navigator
  const released = new Promise((resolve) => signal.addEventListener('abort', resolve))
  return new Promise((answer) => {
    const hold = () => {
      answer(true)
      return released
    }
    locks.request(name, { mode: 'exclusive', signal }, hold).catch(() => answer(false))
    // A busy page may hear of its own grant later than of the timer, so the browser is asked who has the lock.
    const giveUp = async () => {
      const { pending = [] } = await locks.query()
      if (pending.some((waiting) => waiting.name === name)) answer(false)
    }
    setTimeout(() => giveUp().catch(() => answer(false)), PATIENCE_MS)
  })
}

function wasHeldByThisTab(): boolean {
  const age = Date.now() - Number(readStorageItem(STORAGE_KEYS.PRIMARY_TAB_BEAT))
  return readStorageItem(STORAGE_KEYS.PRIMARY_TAB_ID) === tabId() && age < BEAT_HOLDS_MS
}

function beat(): void {
  writeStorageItem(STORAGE_KEYS.PRIMARY_TAB_BEAT, String(Date.now()))
}

function tabId(): string {
  const id = readStorageItem(STORAGE_KEYS.TAB_ID, true) ?? `TAB-${generateRandomToken(9)}`
  writeStorageItem(STORAGE_KEYS.TAB_ID, id, true)
  return id
}
