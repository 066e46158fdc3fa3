import { type DirtyFlag, dirtyKeys } from '../disk/collections.js'
import { writeStorageItem } from '../disk/key_value.js'
import type { POSStore } from './pos_state.js'

/** Has the sync send these lists, though no save has changed them. */
export function markDirty(pos: POSStore, ...flags: DirtyFlag[]): void {
  for (const flag of flags) {
    pos[flag] = true
    writeStorageItem(dirtyKeys[flag], 'true')
  }
}
