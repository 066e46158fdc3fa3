/*
 * Types 2.5 as the quantity in each logistics dialog of the table and expects every save to refuse
 * it with the same message. An entry tells how to open its dialog with everything else filled in,
 * which field takes the quantity and how to save. The single test below runs these steps in that
 * order and then checks that nothing was booked.
 */
import { expect, test } from 'vitest'
import { typeKeys } from '../../../test/support/keyboard.js'
import { element, fill, mountPage, toastText } from '../../../test/support/page.js'
import { stockOf } from '../../../test/support/selling.js'
import { gula, kopi, owner, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { focusField } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { logisticsModalWidget as host } from '../host.js'

/** Opens a dialog with the coffee chosen; the field that takes the quantity; the save. */
const DIALOGS: [string, open: () => unknown, field: string, save: () => unknown][] = [
  ['a receipt', () => pickIn('vel-modal-lpb', 'lpb'), '#lpb-qty-input', () => host.saveVelLpb()],
  ['a write-off', () => pickIn('vel-modal-waste', 'waste'), '#waste-qty-input', () => host.saveVelWaste()],
  [
    'a return to the supplier',
    () => {
      pickIn('vel-modal-waste', 'sup-return')
      host.switchVelWasteTab('retur')
      // With a supplier given, a missing name can't be what stops the save.
      fill('sup-return-supplier-name', 'CV Maju')
    },
    '#sup-return-qty-input',
    () => host.saveVelSupplierReturn(),
  ],
  ['a count', () => pickIn('vel-modal-so', 'so'), '#so-items-list input', () => host.saveVelSo()],
  [
    'the breaking up of a bale',
    () => {
      pickIn('vel-modal-repack', 'repack-origin')
      host.selectLogisticsProduct(gula.id, 'repack-target')
      // The target's quantity is whole, which leaves the origin's as the only odd one.
      fill('repack-qty-target', 10)
    },
    '#repack-qty-origin',
    () => host.executeRepackProcess(),
  ],
  [
    'the sheet of the whole store',
    () => callGlobal('openStockOpnameModal'),
    `#so-table-body input[data-product-id="${kopi.id}"]`,
    () => {
      // A save called from code leaves the focus in the field, where a press on a button would
      // have moved it. Leaving the field first ends the entry.
      element(`#so-table-body input[data-product-id="${kopi.id}"]`).blur()
      return callGlobal('executeStockAdjustment')
    },
  ],
  [
    'an older receipt',
    () => {
      callGlobal('executeOpenMutationModal')
      callGlobal('selectLpbProduct', kopi.id)
      fill('legacy-lpb-supplier-name', 'CV Maju')
    },
    '#lpb-item-qty',
    () => callGlobal('processSaveLpbDocument'),
  ],
  [
    'an older write-off',
    () => {
      callGlobal('openVelModal', 'modal-mutations-waste')
      fill('mut-product-select', kopi.id)
    },
    '#mut-qty',
    () => callGlobal('saveStockMutation'),
  ],
]

/**
 * The context names the form that receives the coffee, as one dialog can hold several.
 */
function pickIn(dialog: string, context: string): void {
  callGlobal('openVelModal', dialog)
  host.selectLogisticsProduct(kopi.id, context)
}

test.each(DIALOGS)('%s takes whole pieces, and says so', async (_dialog, open, field, save) => {
  await testShop({ user: owner, products: [{ ...kopi, unit: 'Bal' }, gula] })
  mountPage()
  // The host is one object for all cases, so a draft left by an earlier one would be saved along.
  host.velLpbDraft = []
  await open()
  focusField(element(field))
  typeKeys('2.5')
  await save()
  expect(toastText()).toBe('Kopi A: jumlah 2,5 tidak bisa dicatat. Harap masukkan angka bulat!')
  // Stock still at 12 and no movement: the refusal came before any booking, not after a rounded
  // one.
  expect([await stockOf(kopi), pos.mutations]).toEqual([12, []])
})
