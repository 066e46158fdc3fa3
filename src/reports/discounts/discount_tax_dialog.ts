/*
 * Moves the shop-wide discount and tax rules between the settings and the dialog, and decides
 * which tab it opens on. `normalizeDiscountTaxSettings` is applied in both directions, so the
 * fields and the stored rules keep to the same limits. The promotion tab has its own form, which
 * this code only empties or shows. A save stores the rules, redraws the cart, closes the dialog
 * and names any rule that stayed off.
 */
import { normalizeDiscountTaxSettings } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { isTypedIn } from '../../shell/dialogs/drafts.js'
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { isChecked, readNumber, readText, selectTab, writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { saveSettings } from '../settings/save_settings.js'
import { isDiscountMeant } from './discount_question.js'
import { emptyItemPromo, ITEM_PROMO_FORM, renderItemPromoTab } from './item_promo_dialog.js'

export const DISCOUNT_TAX_DIALOG = 'vel-modal-discount-tax'

export function initDiscountTaxModal(): void {
  const rules = normalizeDiscountTaxSettings(pos.settings)
  // Zero amounts are shown as empty fields, so nobody has to delete a 0 before typing.
  writeFields({
    'vel-dt-disc-enabled': rules.autoDiscountEnabled,
    'vel-dt-disc-type': rules.autoDiscountType,
    'vel-dt-disc-value': rules.autoDiscountValue || '',
    'vel-dt-disc-min': rules.autoDiscountMinSpend || '',
    'vel-dt-disc-label': rules.autoDiscountLabel,
    'vel-dt-disc-member-only': rules.autoDiscountMemberOnly,
    'vel-dt-tax-enabled': rules.taxEnabled,
    'vel-dt-tax-percent': rules.taxPercent || '',
    'vel-dt-tax-label': rules.taxLabel,
    'vel-dt-tax-mode': rules.taxMode,
  })
  // Text typed for a promotion survives here, and the dialog returns to that tab. The form is
  // emptied before the switch below draws it.
  const isPromoTyped = isTypedIn(ITEM_PROMO_FORM)
  if (!isPromoTyped) emptyItemPromo()
  switchDiscountTaxTab(isPromoTyped ? 'item-promo' : 'global')
}

export function switchDiscountTaxTab(tab = 'global'): void {
  // Any unknown tab name falls back to the general tab.
  selectTab('discount-tax', tab === 'item-promo' ? tab : 'global')
  if (tab === 'item-promo') renderItemPromoTab()
}

/** Asks for no right: the menu has done that when it opened the dialog. */
export async function saveDiscountTax(): Promise<void> {
  const rules = normalizeDiscountTaxSettings({
    autoDiscountType: readText('vel-dt-disc-type'),
    autoDiscountValue: readNumber('vel-dt-disc-value'),
    autoDiscountMinSpend: readNumber('vel-dt-disc-min'),
    autoDiscountLabel: readText('vel-dt-disc-label'),
    autoDiscountMemberOnly: isChecked('vel-dt-disc-member-only'),
    taxPercent: readNumber('vel-dt-tax-percent'),
    taxLabel: readText('vel-dt-tax-label'),
    taxMode: readText('vel-dt-tax-mode'),
  })
  // The raw number is passed on purpose. In `rules` 5000 percent is already cut to 100, and the
  // question would never be asked.
  if (!(await isDiscountMeant(rules.autoDiscountType, readNumber('vel-dt-disc-value') ?? 0))) return
  // The two switches come after the spread and decide for themselves: a ticked box with a value of
  // 0 is stored as off.
  const isSaved = await saveSettings({
    ...rules,
    autoDiscountEnabled: isChecked('vel-dt-disc-enabled') && rules.autoDiscountValue > 0,
    taxEnabled: isChecked('vel-dt-tax-enabled') && rules.taxPercent > 0,
  })
  if (!isSaved) return
  refreshScreens('renderPosCart')
  closeVelModal(DISCOUNT_TAX_DIALOG)
  // The boxes are read after the dialog has closed, so closing must leave the fields as they are.
  // Ticking tax with a rate of 0 saves everything else and turns the toast into a warning.
  const missing = [
    isChecked('vel-dt-disc-enabled') && !rules.autoDiscountValue && ' Diskon belum aktif: isi nilainya.',
    isChecked('vel-dt-tax-enabled') && !rules.taxPercent && ' Pajak belum aktif: isi tarifnya.',
  ].filter(Boolean)
  toast(
    `Pengaturan Diskon & Pajak toko berhasil disimpan.${missing.join('')}`,
    missing.length > 0 ? 'warning' : 'success',
  )
}
