import { formatRupiah, STORAGE_KEYS, toPlainRecord } from '../../domain/index.js'
import { type AppConfirmOptions, showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { closingsOf } from '../../store/closing/drawer_float.js'
import type { KlerkReconciliationState } from '../../store/closing/klerk_repository.js'
import { readJson, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { type CountDoubt, doubtAbout } from './klerk_rules.js'

/** The count is blind, so no question names what is due. */
const QUESTIONS: Record<CountDoubt, (count: string, initialCash: string) => AppConfirmOptions> = {
  float: (count, initialCash) => ({
    title: 'Termasuk Modal Kasir?',
    message: `Modal kasir ${initialCash} tetap di laci dan tidak ikut dihitung. Apakah ${count} sudah tanpa modal kasir?`,
    confirmLabel: 'Ya, Tanpa Modal',
  }),
  zeros: (count) => ({
    title: 'Jumlah Nol Sudah Benar?',
    message: `Anda mengetik ${count}. Apakah jumlah nolnya sudah benar?`,
    confirmLabel: 'Ya, Benar',
  }),
}

/** Asks about a count that looks mistyped, before it is locked for good. */
export async function isCountMeant(count: number, state: KlerkReconciliationState): Promise<boolean> {
  const doubt = doubtAbout(count, state)
  if (!doubt || !isFirstTime(doubt, state.terminalId)) return true
  return showAppConfirmDialog({
    ...QUESTIONS[doubt](formatRupiah(count), formatRupiah(state.initialCash)),
    cancelLabel: 'Hitung Lagi',
    variant: 'primary',
  })
}

/** Each question comes once a closing, whatever is reloaded meanwhile: by asking again, one could feel for the target. */
function isFirstTime(doubt: CountDoubt, terminalSlot: string): boolean {
  const closing = `${terminalSlot} ${closingsOf(terminalSlot, pos.klerkHistory)[0]?.id ?? ''}`
  const noted = toPlainRecord(readJson(STORAGE_KEYS.ASKED_ABOUT_COUNT))
  const asked = noted.closing === closing && Array.isArray(noted.asked) ? noted.asked : []
  if (asked.includes(doubt)) return false
  writeStorageItem(STORAGE_KEYS.ASKED_ABOUT_COUNT, JSON.stringify({ closing, asked: [...asked, doubt] }))
  return true
}
