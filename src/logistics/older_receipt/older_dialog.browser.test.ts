/*
 * Runs the older receipt dialog in a real page, from scanning and typing through approval, saving,
 * printing and voiding, and then checks the embedders' widget. Each test sets up its own shop and
 * mounts the page; most do so through open, which also calls the global that shows the dialog.
 * Where stored results matter, the shop is reloaded first, so that the checks read what was
 * written and not what was left in memory.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { scanKeys, typeKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  approveAs,
  click,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { stockOf } from '../../../test/support/selling.js'
import { cashier, kopi, mie, owner, product, reloadShop, storeHead, testShop } from '../../../test/support/shop.js'
import { callGlobal, lookup } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { LpbModalWidget } from './lpb_modal_widget.js'

const SEARCH = 'legacy-lpb-product-search'
/**
 * The tags in this name and in the second supplier's name must come out as literal text on screen
 * and on paper.
 */
const items = [{ productId: kopi.id, name: '<b>Kopi</b>', qty: 2, costPrice: 3000 }]
/**
 * Neither record carries totals, yet the tests expect 1 SKU, 2 qty and 6.000, which is the single
 * line of 2 at 3000.
 */
const lpbRecords = [
  { id: 'INV-STR-UJI1-APR', supplierName: 'PT Dua', date: '2026-04-01' },
  { id: 'INV-STR-UJI1-MAR', supplierName: '<img src=x>', date: '2026-03-31', time: '10:00:00', items },
]

async function open(options: ShopOptions = {}) {
  await testShop({ user: owner, ...options })
  mountPage()
  await callGlobal('openMutationModal')
}

test('scans make the lines, an approved save is booked once in the name of the approver, and is printed', async () => {
  // Shares its barcode with kopi and stands first in the product list, so a search that took the
  // first match would book onto this inactive article. Its stock must still be 0 at the end.
  const dead = product('A-DEAD', { barcode: kopi.barcode, isActive: false })
  await open({ user: cashier, products: [dead, kopi, mie] })
  const printer = await plugInPrinter()
  // The cashier lacks the right, so the dialog waits for this approval.
  await approveAs(storeHead)
  click(SEARCH)
  scanKeys(kopi.barcode)
  // Enter moves on from quantity to cost, and Enter in the cost field adds the line: 5 pieces at
  // 4000.
  typeKeys('5', 'Enter')
  typeKeys('4000', 'Enter')
  scanKeys(mie.barcode)
  // Mie is still chosen at this point, so the scan first adds it as a line of 1 and then chooses
  // kopi again.
  scanKeys(kopi.barcode)
  typeKeys('3', 'Enter', 'Enter')
  // Kopi appears twice in the input but is one line: 5 + 3 pieces, plus 1 mie, gives 2 SKU and 9
  // qty.
  expect(textOf('lpb-draft-totals')).toBe('SKU: 2 Qty: 9 Total: Rp 30.400')

  // Calling the inner function directly must not get round the right: without an approver the
  // cashier is refused, and with one the next check, the supplier, is reached.
  await callGlobal('executeSaveLpbDocument', false)
  expect(toastText()).toBe('Akses ditolak: penyimpanan LPB memerlukan otorisasi Pejabat Toko.')
  await callGlobal('executeSaveLpbDocument', false, storeHead)
  expect(toastText()).toBe('Nama Supplier wajib diisi!')
  fill('legacy-lpb-supplier-name', 'CV Maju')
  fill('legacy-lpb-payment-type', 'TRANSFER')
  click('[data-pos-action="process-save-lpb"][data-print="true"]')
  await approveAs(storeHead)
  // Called again right after the approved save. Had it booked twice, there would be two records
  // below and kopi would stand above 20.
  await callGlobal('executeSaveLpbDocument', true, storeHead)
  // TRANSFER isn't cash, so the slip shows the receipt as still open, and the approver is named as
  // the one who received it.
  expect(flat(await printer.nextSlip())).toMatch(/Petugas: Dewi .+ Status Bayar: TEMPO\/KREDIT/)
  expect([isVisible('lpb-tab-2'), lookup('activeLpbDraft')?.items]).toEqual([true, []])

  await reloadShop()
  // Kopi starts at 12 and receives 8.
  expect([await stockOf(dead), await stockOf(kopi), await stockOf(mie)]).toEqual([0, 20, 101])
  expect(pos.lpbRecords).toHaveLength(1)
  // No supplier invoice number was typed, so the note falls back to the receipt's own id.
  expect(pos.mutations[0]).toMatchObject({ note: `LPB ${pos.lpbRecords[0]?.id} | CV Maju`, operator: 'Dewi' })
})

test('a carton code waits for Enter, and Escape takes only the suggestions away', async () => {
  await open({ products: [{ ...kopi, wholesaleBarcode: 'DUS-1' }] })
  fill(SEARCH, 'kop')
  expect(textOf('lpb-product-suggestions')).toBe('Kopi A PLU 899001 Stok 12 pcs Rp 3.500 Jual Rp 5.000 + Tambah')
  press('Escape')
  expect([isVisible('lpb-product-suggestions'), isVisible('modal-mutations')]).toEqual([false, true])
  fill(SEARCH, 'dus-1')
  // Typing the carton code alone chooses nothing. Enter then finds it, although it was typed in
  // lower case.
  expect(fieldValue('lpb-selected-product-id')).toBe('')
  press('Enter')
  expect(textOf('lpb-selected-product-label')).toBe('Terpilih: Kopi A (Stok Saat Ini: 12 pcs)')
  fill('lpb-item-qty', 0)
  click('[data-pos-action="add-lpb-draft-item"]')
  expect(toastText()).toBe('Qty terima harus lebih dari 0!')
})

test('text that is left in the search is refused, and a chosen article joins the other lines', async () => {
  await open()
  fill('legacy-lpb-supplier-name', 'CV Maju')
  callGlobal('selectLpbProduct', kopi.id)
  // After the first line is added, "mi" is text without a chosen article, so the save must stop
  // and leave no record.
  click('[data-pos-action="add-lpb-draft-item"]')
  fill(SEARCH, 'mi')
  await callGlobal('processSaveLpbDocument')
  expect([toastText(), pos.lpbRecords]).toEqual(['"mi" belum dipilih dari daftar produk.', []])
  // Enter chooses mie but doesn't add it; the save that follows adds the pending line itself.
  press('Enter')
  await callGlobal('processSaveLpbDocument')
  expect(pos.lpbRecords[0]?.items.map(({ name }) => name)).toEqual(['Kopi A', 'Mie C'])
})

test('the history is filtered by day and supplier, and a void from the detail shows in it', async () => {
  await open({ lpbRecords })
  click('lpb-tab-2-btn')
  fill('lpb-filter-supplier', 'Tiga')
  expect(textOf('lpb-history-table-body')).toBe('Belum ada riwayat LPB untuk supplier "tiga".')
  fill('lpb-filter-supplier', '')
  fill('lpb-filter-date-from', '2026-03-01')
  // The range includes its last day, so the receipt of 31 March stays and the one of 1 April goes.
  // The click below therefore opens the March one.
  fill('lpb-filter-date-to', '2026-03-31')
  expect(textOf('lpb-history-table-body')).not.toContain('PT Dua')
  click('#lpb-history-table-body td')
  // The record names no payment type, which the subtitle shows as TUNAI.
  expect(textOf('lpb-detail-subtitle')).toBe('<img src=x> | 2026-03-31 10:00:00 | TUNAI')
  click('#lpb-detail-body [data-pos-action="void-vel-lpb"]')
  await answerConfirm('yes')
  await expect.poll(() => isVisible('modal-lpb-detail')).toBe(false)
  // Voiding takes the 2 received pieces back out: 12 becomes 10.
  expect([textOf('lpb-history-table-body').includes('DIBATALKAN'), await stockOf(kopi)]).toEqual([true, 10])
})

test('a cashier sees no costs in the detail, and prints them only with an approval', async () => {
  await testShop({ user: cashier, lpbRecords })
  mountPage()
  const printer = await plugInPrinter()
  callGlobal('showLpbDetailModal', 'INV-STR-UJI1-MAR')
  expect(textOf('lpb-detail-body')).toContain('<b>Kopi</b> 2 •••••• •••••• Total faktur 1 SKU · 2 qty ••••••')
  // Guards against a figure that bypasses the mask, since each formatted amount would carry this
  // prefix.
  expect(textOf('lpb-detail-body')).not.toContain('Rp')
  click('#modal-lpb-detail [data-pos-action="print-lpb-document"]')
  await approveAs(owner)
  expect(flat(await printer.nextSlip())).toContain('6.000')
})

test("the system's printer gets a window in which names are only text; a blocked window is told of", async () => {
  await open({ lpbRecords, settings: { printerDriverMode: 'system' } })
  // An iframe's window stands in for the printer window, and the null of the second call is what a
  // popup blocker gives.
  const slip = document.body.appendChild(document.createElement('iframe')).contentWindow
  const opening = vi.spyOn(window, 'open').mockReturnValueOnce(slip).mockReturnValueOnce(null)
  onTestFinished(() => opening.mockRestore())
  const print = vi.fn()
  Object.assign(slip ?? {}, { print })
  callGlobal('showLpbDetailModal', 'INV-STR-UJI1-MAR')
  click('#modal-lpb-detail [data-pos-action="print-lpb-document"]')
  expect([slip?.document.title, print.mock.calls.length]).toEqual(['LPB - INV-STR-UJI1-MAR', 1])
  expect(slip?.document.body.textContent).toMatch(/Supplier: <img src=x>.+<b>Kopi<\/b>2 x Rp 3.000 Rp 6.000/s)
  // Without an id, the receipt last shown in the detail is printed, so this reaches the blocked
  // window and not the "not found" warning.
  callGlobal('printLpbDocument', null)
  expect(toastText()).toMatch(/^Gagal cetak LPB: /)
})

test("the embedders' receipt changes the stock without a movement", async () => {
  await open()
  const widget = new LpbModalWidget()
  expect(() => widget.saveLpb()).toThrow('Daftar barang LPB masih kosong!')
  widget.addItem(kopi, 2, 4000)
  // Quantity 0 counts as 1 and the cost of 9000 is ignored, so the receipt holds 3 at 4000 and the
  // stock goes from 12 to 15.
  widget.addItem(kopi, 0, 9000)
  const { doc } = widget.saveLpb()
  await expect.poll(toastText).toBe(`Faktur ${doc.id} berhasil disimpan & stok diperbarui!`)
  await reloadShop()
  expect([await stockOf(kopi), pos.lpbRecords[0]?.totalValue, pos.mutations]).toEqual([15, 12_000, []])
})
