import { groupThousands } from '../../domain/index.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'

/** Rupiah typed while the type still says percent count as 100%, and would give the goods away. */
export async function isDiscountMeant(type: string, value: number): Promise<boolean> {
  if (type === 'fixed' || value <= 100) return true
  return showAppConfirmDialog({
    title: 'Diskon 100%?',
    message: `Nilai ${groupThousands(value)} dengan tipe Persen (%) menjadi diskon 100%: barangnya gratis. Untuk potongan rupiah, ganti tipenya ke Rp.`,
    confirmLabel: 'Ya, gratiskan',
    cancelLabel: 'Periksa lagi',
  })
}
