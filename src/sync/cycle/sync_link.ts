import { isRealStoreId, readRecordStoreId, resolveCurrentStoreId } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { isLeftToTill } from '../../store/disk/owner_session.js'
import type { RecordField, Records, WritePlan } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import { getEffectiveStoreId } from '../connection/active_endpoint.js'
import { getLibraryClient, type SupabaseClient, supabaseClient } from '../connection/rest_client.js'

export const STORE_CHANGED = 'Toko di perangkat ini telah berganti.'

let signIn = {}
let isWiping = false

/**
 * What the sync holds in memory is dropped, and answers that are still on their way are not stored. Nor are those to a
 * cycle that begins during the wipe, which would find the till empty and fill it again.
 */
export async function withoutSync(wipe: () => Promise<void>): Promise<void> {
  signIn = {}
  isWiping = true
  try {
    await wipe()
  } finally {
    signIn = {}
    isWiping = false
  }
}

/** A value of this sign-in and this start of the page, for what is kept in memory. */
export function keptForSignIn<Value>(make: () => Value): () => Value {
  let kept: { value: Value; signIn: object; start: object } | undefined
  return () => {
    if (kept?.signIn !== signIn || kept.start !== pos.loaded) kept = { value: make(), signIn, start: pos.loaded }
    return kept.value
  }
}

/** One piece of work between this device and the backend, for one store. */
export class SyncLink {
  /** What has failed so far, each as "table: message". */
  readonly errors: string[] = []
  /** Nobody has answered: what was sent may not have arrived. */
  wasCut = false
  readonly #signIn = signIn

  constructor(
    public client: SupabaseClient,
    readonly storeId: string,
  ) {}

  /** For whatever sends or pulls records, which the owner page never does. */
  static open(client?: SupabaseClient | null, storeId?: string | null): SyncLink | undefined {
    return isLeftToTill('Sync') ? undefined : SyncLink.toStore(client, storeId)
  }

  /** Nothing while no store is signed in, nor in a second tab, which would send the first one's stock once more. */
  static toStore(client?: SupabaseClient | null, storeId?: string | null): SyncLink | undefined {
    if (lookup('sessionGuard')?.isSteppedDown) return undefined
    const id = resolveCurrentStoreId(storeId)
    return isRealStoreId(id) ? new SyncLink(client ?? supabaseClient, id) : undefined
  }

  get isMirror(): boolean {
    return this.client.getActiveConfig().isMirror
  }

  /** What is on its way to the mirror must not reach the primary, should that come back: it would bring old prices there. */
  stayOnMirror(): void {
    const { url, key, isMirror } = this.client.getActiveConfig()
    if (isMirror) this.client = getLibraryClient(url, key)
  }

  /** False once the device is being wiped or has changed hands. */
  get isCurrent(): boolean {
    return !isWiping && this.#signIn === signIn && getEffectiveStoreId() === this.storeId
  }

  /** A record of another store never goes out as this one's. */
  owns(record: object): boolean {
    const storeId = readRecordStoreId(record)
    return storeId === this.storeId || !isRealStoreId(storeId)
  }

  fail(step: string, message: string): void {
    const line = `${step}: ${message}`
    if (!this.errors.includes(line)) this.errors.push(line)
  }

  /** Stores what the backend has said, in one transaction, or raises. */
  async write(fields: readonly RecordField[], plan: WritePlan, preview?: Records): Promise<void> {
    const guarded: WritePlan = (stored) => (this.isCurrent ? plan(stored) : { error: STORE_CHANGED })
    const result = await pos.updateRecords(fields, guarded, { markDirty: false, ...(preview && { preview }) })
    if (!result.success) throw new Error(result.error)
  }
}
