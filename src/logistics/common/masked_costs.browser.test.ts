/*
 * Checks who gets to see cost prices in the logistics histories, in the toasts after saving and on
 * printed proofs. Tables of cases supply the operations, and each test sets up the shop and its
 * user before it mounts the page and runs them. The outcome is read from the page's text or from
 * the slip that reaches the test printer.
 */
import { describe, expect, test } from 'vitest'
import { approveAs, click, fill, mountPage, textOf, toastText } from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { cashier, kopi, mie, owner, storeHead, testShop } from '../../../test/support/shop.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { logisticsModalWidget as host } from '../host.js'
import { renderLpbHistoryTable } from '../older_receipt/older_history.js'
import { countOperations } from '../opname/count_dialog.js'
import { sheetGlobals } from '../opname/sheet_dialog.js'
import { workbenchGlobals } from '../repack/workbench_dialog.js'

/**
 * Two pieces at 3500 make the 7000 that the records below give as their totals.
 */
const goods = { productId: kopi.id, productName: kopi.name, barcode: kopi.barcode, qty: 2, costPrice: 3500 }
/**
 * One document for each kind of history, each with a cost in it, so that there is something to
 * show or to mask. The repack turns one piece of 7000 into two of 3500.
 */
const records = {
  wasteRecords: [{ ...goods, id: 'BAP-1', totalLoss: 7000 }],
  supplierReturns: [{ ...goods, id: 'SRT-1', totalClaim: 7000, compensationType: 'CASH_DRAWER', status: 'COMPLETED' }],
  mutations: [{ ...goods, id: 'MUT-1', type: 'SO_MINUS', qty: -2 }],
  lpbRecords: [{ id: 'INV-1', totalValue: 7000 }],
  repackLogs: [
    { id: 'RPK-1', sourceQty: 1, sourceCostPrice: 7000, targetQty: 2, appliedCostPrice: 3500, totalCost: 7000 },
  ],
}

/**
 * The right is the one that belongs to the work in question. Drawing is wrapped in a function
 * because it may run only once the shop and the page exist.
 */
const HISTORIES: [name: string, right: string, container: string, draw: () => void][] = [
  ['write-offs', 'canWasteStock', 'waste-bap-history-list', () => host.renderVelWasteBapHistory()],
  ['supplier returns', 'canWasteStock', 'sup-return-claims-list', () => host.renderVelSupplierClaimsHistory()],
  ['older goods receipts', 'canStockMutation', 'lpb-history-table-body', () => renderLpbHistoryTable()],
  [
    'the form of a write-off',
    'canWasteStock',
    'vel-waste-pane-pemusnahan',
    () => host.selectLogisticsProduct(kopi.id, 'waste'),
  ],
  ['counts', 'canStockOpname', 'so-history-container', () => countOperations.switchVelSoTab('history')],
  ['the count sheet', 'canStockOpname', 'modal-stock-opname', () => sheetGlobals.executeOpenStockOpnameModal()],
  ['repacks', 'canManageProducts', 'repack-history-container', () => host.switchVelRepackTab('history')],
  [
    'repacks on the workbench',
    'canManageProducts',
    'repack-history-table-body',
    () => workbenchGlobals.renderRepackHistoryTable(),
  ],
]

test.each(HISTORIES)(
  '%s show their costs to whoever may do their work or see money',
  async (_, right, container, draw) => {
    // The cashier in the middle has just this case's right added. That copy is another object than
    // `cashier`, so the comparisons below by identity count it among those who may see costs.
    for (const user of [owner, { ...cashier, [right]: true }, cashier]) {
      await testShop({ user, products: [kopi], ...records })
      mountPage()
      draw()
      expect(/Rp \d/.test(textOf(container))).toBe(user !== cashier)
      // The missing amount alone would also pass for an empty container; the dots prove that a
      // cost was drawn and masked.
      expect(textOf(container).includes('••••••')).toBe(user === cashier)
    }
  },
)

// The cost is kept apart from the report, so the same entry yields both expected toasts: joined
// for the store head, the bare report for the cashier. The comparison is exact, hence the space
// that begins each cost.
describe.each([
  [
    'a write-off',
    'BAP Barang Rusak "Kopi A" (-1 Bal) disimpan!',
    ' Beban HPP: -Rp 3.500.',
    () => {
      // No quantity is entered here; the expected "-1 Bal" rests on the one the form holds after
      // the pick.
      host.selectLogisticsProduct(kopi.id, 'waste')
      return host.executeSaveVelWaste()
    },
  ],
  [
    'a repack',
    'Repack Sukses: -1 Bal "Kopi A" -> +1 pcs "Mie C"',
    ' (HPP: Rp 2.411/pcs)',
    () => {
      openModal('vel-modal-repack')
      // The context decides which side of the repack a scanned barcode fills.
      host.handleLogisticsScannedBarcode(kopi.barcode, 'repack-origin')
      host.handleLogisticsScannedBarcode(mie.barcode, 'repack-target')
      fill('repack-qty-origin', 1)
      fill('repack-qty-target', 1)
      return host.executeFinalRepackProcess()
    },
  ],
])('%s', (_, report, cost, save) => {
  test.each([
    ['tells a store head its cost when it is saved', storeHead, report + cost],
    ['tells a cashier none', cashier, report],
  ])('%s', async (_, user, told) => {
    // Another unit for the coffee makes the two sides of the repack distinguishable in the toast,
    // Bal against pcs.
    await testShop({ user, products: [{ ...kopi, unit: 'Bal' }, mie] })
    mountPage()
    await save()
    expect(toastText()).toBe(told)
  })
})

test('the proofs of a delivery and of a repack, which name their costs, are printed by a store head', async () => {
  await testShop({ user: storeHead, ...records })
  // Slips are taken one by one, each right after its print, so the second check can't be met by
  // the first slip.
  const printer = await plugInPrinter()
  mountPage()
  await host.printVelLpbReceiptById('INV-1')
  expect(flat(await printer.nextSlip())).toContain('7.000')
  await workbenchGlobals.printRepackReceipt('RPK-1')
  expect(flat(await printer.nextSlip())).toContain('7.000')
})

test('the proof of a repack, which names its costs, is printed for a cashier only with an approval', async () => {
  await testShop({ user: cashier, ...records })
  const printer = await plugInPrinter()
  mountPage()
  workbenchGlobals.executeOpenRepackModal()
  click('btn-repack-tab-history')
  // The click returns at once, which leaves the test free to answer the request for approval
  // before it waits for the slip.
  click('[data-pos-action="print-repack-receipt"]')
  expect(await approveAs(owner)).toContain('Otorisasi Cetak Bukti Repacking')
  expect(flat(await printer.nextSlip())).toContain('RPK-1')
})
