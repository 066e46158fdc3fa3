import { callGlobal } from '../../globals.js'
import { indexedDbHelper } from '../disk/object_store.js'
import type { POSStore } from './pos_state.js'

/*
 * A browser may begin a new database where the old one was damaged. The mirrors fill it, but they are short and come a
 * moment late. What else the backend has of this till, the next sync brings back.
 */

const NOTE = 'lost_records'

export async function noteLostRecords(pos: POSStore): Promise<void> {
  callGlobal('showStorageNotice', 'lost')
  await pos.saveRecords({ settings: [{ key: NOTE, value: new Date().toISOString() }] })
}

export async function hasLostRecords(): Promise<boolean> {
  return (await indexedDbHelper.get('settings', NOTE)) !== undefined
}

export async function forgetLostRecords(): Promise<void> {
  await indexedDbHelper.delete('settings', NOTE)
}
