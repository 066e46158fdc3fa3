import { STORAGE_KEYS } from '../../domain/index.js'
import { writeStorageItem } from '../disk/key_value.js'
import type { SettingsEntry } from '../disk/schema.js'
import type { POSStore } from './pos_state.js'

export function mirrorSettings({ settings }: POSStore): boolean {
  return writeStorageItem(STORAGE_KEYS.SETTINGS, JSON.stringify(settings))
}

export function settingsEntries({ settings }: POSStore): SettingsEntry[] {
  return [{ key: 'store_config', value: structuredClone(settings) }]
}
