/*
 * Withdraws built-in products from the backend as long as a stored flag says that this is owed.
 * The flag outlasts a failed or mirrored attempt, so a later call tries again. It goes once the
 * primary has been swept, or without any request when such a product is active here again.
 */
import { inChunks, type ProductRecord, STORAGE_KEYS, toTrimmedText } from '../../domain/index.js'
import { readStorageItem, removeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { serverStamp } from '../connection/server_clock.js'
import type { SyncLink } from '../cycle/sync_link.js'

const MOST_ROUNDS = 5

/** After the built-in catalogue was cleared here, withdraws what the backend still has of it. */
export async function sweepBuiltInCatalog(link: SyncLink): Promise<void> {
  if (!isSweepOwed()) return
  const isBackInUse = pos.products.some((product) => product.isActive && isBuiltIn(product))
  if (isBackInUse || (!link.isMirror && (await sweep(link)))) removeStorageItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY)
}

export function isSweepOwed(): boolean {
  return readStorageItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY) === 'true'
}

function isBuiltIn({ id, isMasterCatalog, source }: ProductRecord): boolean {
  return isMasterCatalog === true || source === 'master_fmcg' || /FMCG/i.test(id)
}

/** Whether the primary has been swept. */
async function sweep(link: SyncLink): Promise<boolean> {
  const products = () => link.client.from('products').eq('store_id', link.storeId)
  const withdrawn = { is_active: false, updated_at: serverStamp() }
  // Withdrawn rows no longer match the `is_active` filter, so each round reads the next ones
  // without an offset.
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const { data, isMirror, hadToken } = await products().select('id').neq('is_active', false).limit(1_000)
    // Without the token the answer is an empty list, which would otherwise pass for nothing left
    // to withdraw.
    if (!data || isMirror || !hadToken) return false
    const ids = data.map(({ id }) => toTrimmedText(id)).filter((id) => /FMCG/i.test(id))
    if (ids.length === 0) break
    for (const chunk of inChunks(ids, 100)) {
      const answer = await products().update(withdrawn).in('id', chunk)
      if (answer.error) link.fail('products_fmcg_sweep', answer.error.message)
      if (answer.error || answer.isMirror) return false
    }
  }
  return true
}
