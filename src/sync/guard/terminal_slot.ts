/*
 * Decides which slot this device sells under and lets the cashier change it. The prompt first
 * counts what is still in the drawer, then hands the chosen slot to setTerminalSlot, which passes
 * it on to the account record and, once accepted, to noteSlot. The slot is kept in several places,
 * so a change has to reach them together.
 */
import { STORAGE_KEYS, TERMINAL_SLOTS } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { optional, setShown, writeText } from '../../shell/page_elements.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { getActiveSlot, setActiveSlot } from '../account/account_record.js'

const SLOTS = Object.values(TERMINAL_SLOTS)

/** The device's own key comes first: settings may have come from the other till's backup. */
export function getTerminalSlot(): string {
  // An empty string counts as missing here, which `??` would not do.
  return readStorageItem(STORAGE_KEYS.TERMINAL_SLOT) || pos.settings.terminalSlot || getActiveSlot()
}

/** False for a slot that stores don't have, and without a store. */
export function setTerminalSlot(given: string): boolean {
  const slot = SLOTS.find((known) => known === given)
  // The account record is asked before anything is written: if it refuses, the key, the settings
  // and the header stay as they were.
  if (!slot || !setActiveSlot(slot)) return false
  noteSlot(slot)
  // Comes after noteSlot, which has put the new slot into the settings. The save isn't awaited, so
  // true means accepted, not yet stored.
  void pos.saveSettings(false)
  return true
}

export function noteSlot(slot: string): void {
  writeStorageItem(STORAGE_KEYS.TERMINAL_SLOT, slot)
  pos.settings.terminalSlot = slot
  // Comes last, since the badge reads the slot back through getTerminalSlot.
  updateHeaderSlotBadge()
}

export function updateHeaderSlotBadge(): void {
  const chip = optional('header-terminal-slot')
  writeText(chip, `Kasir ${getTerminalSlot()}`)
  setShown(chip, true)
}

/** Two tills on one slot never see each other's sales, and a closing counts only those of its own slot. */
export async function promptSwitchSlot(): Promise<void> {
  const current = getTerminalSlot()
  // On K1 this finds K2. If the current value is no known slot, it finds the first one.
  const other = SLOTS.find((slot) => slot !== current)
  if (!other) return
  // Sales that are still loading would be missing from the count, and the till could leave a
  // drawer that needs closing.
  if (!pos.loaded.has('sales')) await pos.loaded.sales
  const left = klerkRepository.countMadeHere()
  if (left > 0) return leadToClosing(current, left)
  const isWanted = await showAppConfirmDialog({
    title: `Pindah ke Kasir ${other}?`,
    message: `Perangkat ini memakai slot ${current}. Setiap perangkat kasir di toko harus memakai slot yang berbeda.`,
    cancelLabel: `Tetap ${current}`,
    confirmLabel: `Pindah ke ${other}`,
    variant: 'primary',
  })
  if (isWanted && setTerminalSlot(other)) toast(`Slot kasir berpindah ke ${other}`)
}

async function leadToClosing(slot: string, left: number): Promise<void> {
  const isClosing = await showAppConfirmDialog({
    title: `Kasir ${slot} Belum Klerk`,
    message: `Masih ada ${left} transaksi di laci ${slot}. Selesaikan Klerk [F8] dahulu, baru pindah slot.`,
    cancelLabel: `Tetap ${slot}`,
    confirmLabel: 'Buka Klerk',
    variant: 'primary',
  })
  // The slot itself stays: after the closing, the cashier has to ask for the switch again.
  if (isClosing) callGlobal('openKlerkModal')
}
