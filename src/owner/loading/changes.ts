import type { PlainRecord } from '../../domain/index.js'
import type { ListName } from './lists.js'

/* The rows that the backend's channels have told of. One sale is many of them, so they are read together. */

export type ChangedRows = ReadonlyMap<ListName, ReadonlySet<unknown>>

const BURST_MS = 300

let changed = new Map<ListName, Set<unknown>>()
let isBurst = false
let readChanges: () => unknown = () => {}

/** Runs a moment after the first of some changes. */
export function onChanges(read: () => unknown): void {
  readChanges = read
}

/** Of a deleted row only the former one is told. */
export function noteChange(list: ListName, row: PlainRecord, former: PlainRecord): void {
  changed.set(list, (changed.get(list) ?? new Set()).add(row.id ?? former.id))
  if (isBurst) return
  isBurst = true
  setTimeout(() => {
    isBurst = false
    readChanges()
  }, BURST_MS)
}

/** For a load that begins now, and sees them all. */
export function takeChanges(): ChangedRows {
  const taken = changed
  changed = new Map()
  return taken
}
