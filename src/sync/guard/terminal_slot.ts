import { STORAGE_KEYS, TERMINAL_SLOTS } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { optional, setShown, writeText } from '../../shell/page_elements.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { getActiveSlot, setActiveSlot } from '../account/account_record.js'

const SLOTS = Object.values(TERMINAL_SLOTS)

/** The device's own key comes first: settings may have come from the other till's backup. */
export function getTerminalSlot(): string {
  return readStorageItem(STORAGE_KEYS.TERMINAL_SLOT) || pos.settings.terminalSlot || getActiveSlot()
}

/** False for a slot that stores don't have, and without a store. */
export function setTerminalSlot(given: string): boolean {
  const slot = SLOTS.find((known) => known === given)
  if (!slot || !setActiveSlot(slot)) return false
  noteSlot(slot)
  void pos.saveSettings(false)
  return true
}

export function noteSlot(slot: string): void {
  writeStorageItem(STORAGE_KEYS.TERMINAL_SLOT, slot)
  pos.settings.terminalSlot = slot
  updateHeaderSlotBadge()
}

export function updateHeaderSlotBadge(): void {
  const chip = optional('header-terminal-slot')
  writeText(chip, `Kasir ${getTerminalSlot()}`)
  setShown(chip, true)
}

/** The only road to K2. Two tills on one slot never see each other's sales. */
export function promptSwitchSlot(): void {
  const slot = prompt(`Pilih slot kasir perangkat ini (${SLOTS.join(' / ')}):`, getTerminalSlot())
    ?.trim()
    .toUpperCase()
  if (slot === undefined) return
  if (setTerminalSlot(slot)) toast(`Slot kasir berpindah ke ${slot}`)
  else alert(`Slot tidak valid. Pilih ${SLOTS.join(' atau ')}.`)
}
