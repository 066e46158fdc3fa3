import {
  isPlainObject,
  isSamePin,
  resolveActiveTerminalSlot,
  STORAGE_KEYS,
  TERMINAL_SLOTS,
  toFiniteNumber,
  toPlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { readJson, writeStorageItem } from '../disk/key_value.js'
import type { IndexedDbHelper } from '../disk/object_store.js'
import type { SettingsEntry } from '../disk/schema.js'
import { haveSameContent } from '../disk/writing/record_change.js'
import type { POSStore } from './pos_state.js'
import { readStoreAccount, writeAccountPin, writeAccountSlot } from './repairs/pos_heal.js'
import { repairSettings } from './repairs/settings_repair.js'

/*
 * The settings stand in both stores, and either may miss a save: the key-value store when it is full or the power
 * fails, the object store when it is full or not open. So each copy says when it was saved.
 */

export const SETTINGS_ENTRY = 'store_config'

/** Answers the mirrored settings, and notes in `pos` how old they are. */
export function readMirroredSettings(pos: POSStore): unknown {
  const mirror = readJson(STORAGE_KEYS.SETTINGS)
  const { savedAt, ...settings } = toPlainRecord(mirror)
  // Settings that were put there by other means than a save count as the latest.
  const loaded = isPlainObject(mirror) ? toFiniteNumber(savedAt, Date.now()) : 0
  pos.settingsSavedAt = { loaded, latest: loaded }
  return settings
}

/** Writes the mirror without making it any newer. */
export function rewriteMirroredSettings({ settings, settingsSavedAt }: POSStore): boolean {
  return writeStorageItem(STORAGE_KEYS.SETTINGS, JSON.stringify({ ...settings, savedAt: settingsSavedAt.latest }))
}

export function mirrorSettings(pos: POSStore): boolean {
  // Later than the last save even when the clock has been set back.
  pos.settingsSavedAt.latest = Math.max(Date.now(), pos.settingsSavedAt.latest + 1)
  return rewriteMirroredSettings(pos)
}

export function settingsEntries({
  settings,
  settingsSavedAt,
  _settingsDirty,
}: Pick<POSStore, 'settings' | 'settingsSavedAt' | '_settingsDirty'>): SettingsEntry[] {
  const entry = { value: structuredClone(settings), savedAt: settingsSavedAt.latest, isUnsent: _settingsDirty }
  return [{ key: SETTINGS_ENTRY, ...entry }]
}

/** The newer copy goes into `pos`, and from there into both stores. */
export async function mergeStoredSettings(pos: POSStore, idb: IndexedDbHelper): Promise<void> {
  const { value, savedAt, isUnsent } = toPlainRecord(await idb.get('settings', SETTINGS_ENTRY))
  if (haveSameContent(value, pos.settings)) return
  const storedAt = toFiniteNumber(savedAt)
  const isNewer = storedAt > pos.settingsSavedAt.loaded && toPlainRecord(value).storeId === pos.settings.storeId
  if (isNewer) takeStoredSettings(pos, value)
  pos.settingsSavedAt.latest = Math.max(pos.settingsSavedAt.latest, storedAt)
  void pos.saveSettings(isNewer && isUnsent === true)
}

function takeStoredSettings(pos: POSStore, stored: unknown): void {
  const mirroredPin = toTrimmedText(pos.settings.supervisorPin)
  pos.settings = repairSettings(stored, readStoreAccount())
  const storedPin = toTrimmedText(pos.settings.supervisorPin)
  // The account's PIN overrules all other copies, and it has missed the same change as the mirror beside it.
  if (storedPin && !isSamePin(storedPin, mirroredPin)) writeAccountPin(storedPin)
  const slot = Object.values(TERMINAL_SLOTS).find((known) => known === pos.settings.terminalSlot)
  if (!slot || slot === resolveActiveTerminalSlot()) return
  writeAccountSlot(slot)
  lookup('sessionGuard')?.updateHeaderSlotBadge()
}
