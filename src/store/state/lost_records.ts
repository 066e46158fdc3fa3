import { callGlobal } from '../../globals.js'
import { indexedDbHelper } from '../disk/object_store.js'
import type { SettingsEntry } from '../disk/schema.js'
import type { POSStore } from './pos_state.js'

/*
 * A browser may begin a new database where the old one was damaged. The mirrors fill it, but they are short and come a
 * moment late. And a tablet that replaces another begins with nothing. What the backend has of this till, the next sync
 * brings back.
 */

const LOST = 'lost_records'
/** The slot whose records the backend was asked for. Whatever empties the database forgets it. */
const ASKED_FOR = 'records_asked_for'

/** For a restore that replaces what the till has: whatever the backend has beyond the file comes back too. */
export function lostRecordsNote(): SettingsEntry {
  return { key: LOST, value: new Date().toISOString() }
}

export async function noteLostRecords(pos: POSStore): Promise<void> {
  callGlobal('showStorageNotice', 'lost')
  await noteGap(pos)
}

/** Whether the backend may have records of this slot that the device never had, or has lost. */
export async function lacksRecords(pos: POSStore, slot: string): Promise<boolean> {
  if (await indexedDbHelper.get('settings', LOST)) return true
  // A till that has closed a shift has been here since, or has asked.
  if (pos.klerkHistory.some(({ terminalSlot }) => terminalSlot === slot)) return false
  if ((await indexedDbHelper.get('settings', ASKED_FOR))?.value === slot) return false
  // On a bad line the first closing here may come before the last record.
  await noteGap(pos)
  return true
}

export async function noteRecordsFound(pos: POSStore, slot: string): Promise<void> {
  await pos.saveRecords({ settings: [{ key: ASKED_FOR, value: slot }] })
  await indexedDbHelper.delete('settings', LOST)
}

async function noteGap(pos: POSStore): Promise<void> {
  await pos.saveRecords({ settings: [lostRecordsNote()] })
}
