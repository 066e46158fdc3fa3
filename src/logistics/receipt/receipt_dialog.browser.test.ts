/*
 * Drives the receipt dialog through its fields, keys and buttons and checks what ends up in stock,
 * records, printed slips and storage. The helpers follow the path of a delivery: open sets up a
 * shop and shows the form, pick fills the pending line, add moves it into the draft, and save
 * stores the receipt. Tests that meet a question run the action and its answer side by side,
 * because the action does not finish until somebody has answered.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { scanKeys, typeKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  answerWhich,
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
import {
  cashier,
  failNextWrite,
  gula,
  kopi,
  mie,
  owner,
  product,
  reloadShop,
  STORE_ID,
  stored,
  storeHead,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { isCancelledRecord, type ProductRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { isModalDialogOpen, refuseQuestion } from '../../shell/dialogs/confirm_dialog.js'
import { transactionRepository } from '../../store/repositories/transaction_repository.js'
import { pos } from '../../store/state/pos.js'
import { logisticsModalWidget as host } from '../host.js'

const RECEIPT_ID = `INV-${STORE_ID}-77`

/**
 * The host is shared by the tests of this module, so its draft is emptied before the form is
 * shown; otherwise lines from an earlier test could be saved with this one.
 */
async function open(options: ShopOptions = {}) {
  await testShop({ user: owner, ...options })
  mountPage()
  host.velLpbDraft = []
  const printer = await plugInPrinter()
  press('F7')
  return printer
}

/**
 * Without a cost the field keeps what the pick put there; a blank quantity is later received as
 * one piece.
 */
function pick({ id }: ProductRecord, qty: number | string = '', cost?: number): void {
  host.selectLogisticsProduct(id, 'lpb')
  fill('lpb-qty-input', qty)
  if (cost !== undefined) fill('lpb-cost-input', cost)
}

function add(...line: Parameters<typeof pick>): void {
  pick(...line)
  click('[data-pos-action="add-lpb-item-search"]')
}

/**
 * Passing an empty invoice leaves the number to the program, whereas the default gives the receipt
 * the id in RECEIPT_ID.
 */
function save(invoice = '77'): Promise<void> {
  fill('lpb-invoice-no', invoice)
  return host.saveVelLpb()
}

test('a receipt raises the stock, sets the cost, is printed and outlives a power cut', async () => {
  const printer = await open()
  fill('lpb-supplier-name', 'CV Maju')
  const note = '#lpb-tab-content-form .field-note'
  expect([isVisible(note), textOf(note)]).toEqual([true, expect.stringContaining('"Tarik Kas / Drop"')])
  fill('lpb-payment-type', 'KREDIT')
  expect(isVisible(note)).toBe(false)
  fill('lpb-note-input', 'tempo')
  add(kopi, 4, 3000)
  // Joins the line above: 4 + 6 = 10 pieces, all at the later cost, so 10 × 3600.5 = 36,005.
  add(kopi, 6, 3600.5)
  expect(toastText()).toBe('+6 pcs "Kopi A" ditambahkan ke draft faktur')
  expect(textOf('lpb-draft-container')).toBe('Kopi A 10 pcs × Rp 3.600,5 · 899001 Rp 36.005')
  // Picked but not added, so the save itself has to take it into the draft. The quantity -3 counts
  // as 1, which makes 11 pieces in all, and the zero cost is replaced by the product's own: 49,005
  // - 36,005 = 13,000.
  pick(gula, -3, 0)
  const told = vi.fn()
  vi.stubGlobal('showToast', told)
  onTestFinished(() => void vi.unstubAllGlobals())
  await withPowerCut(async () => {
    await save()
    expect(textOf('lpb-history-container')).toMatch(
      /^INV-77 KREDIT CV Maju · .+ Catatan: tempo Rp 49.005 2 SKU · 11 qty/,
    )
    // The slip is awaited before the message, which may claim printing only once it has been done.
    expect(flat(await printer.nextSlip())).toContain('No: INV-77')
    await expect
      .poll(() => told.mock.lastCall?.[0])
      .toBe('Faktur LPB #INV-77 (KREDIT) Disimpan & Dicetak! Stok +11 item bertambah.')
  })
  expect([await stockOf(kopi), await stockOf(gula)]).toEqual([22, 2])
  expect(pos.products.find(({ id }) => id === kopi.id)?.costPrice).toBe(3600.5)
  expect(pos.lpbRecords).toMatchObject([{ id: RECEIPT_ID, operator: 'Budi', totalValue: 49_005, synced: false }])
  expect((await stored('mutations'))[0]).toMatchObject({
    id: expect.stringMatching(/^MUT-STR-UJI1-\d+-0$/),
    type: 'IN_SUPPLIER',
    qty: 10,
    lpbId: RECEIPT_ID,
    note: 'LPB Faktur #INV-77 (CV Maju) [KREDIT - tempo]',
  })
})

test('without a printer a receipt is saved, and not called printed', async () => {
  await testShop({ user: owner })
  mountPage()
  host.velLpbDraft = []
  press('F7')
  add(kopi, 4)
  await save()
  expect(toastText()).toBe('Faktur LPB #INV-77 (TUNAI) Disimpan! Stok +4 item bertambah.')
  expect(await answerConfirm('no')).toContain('belum tersambung')
})

test('forty lines are entered and saved with the scanner and the keyboard alone', async () => {
  const products = Array.from({ length: 40 }, (_, index) => product(`P${index}`, { barcode: `89910000${index + 10}` }))
  await open({ products })
  for (const [index, { barcode }] of products.entries()) {
    scanKeys(barcode)
    // Every other line is ended by the next scan, which lands in its quantity.
    if (index % 2 === 1) typeKeys('12', 'Enter')
    else if (index % 4 === 0) typeKeys('5')
  }
  expect(textOf('lpb-summary-sku-info')).toBe('40 SKU, 300 qty')
  press('Enter', { ctrlKey: true })
  await expect.poll(async () => (await stored('lpbRecords'))[0]?.totalQty).toBe(300)
  await expect.poll(() => isVisible('lpb-history-container')).toBe(true)
})

test('a failed save changes nothing, loses neither the draft nor a sale in between, and can be repeated', async () => {
  await open()
  add(kopi, 10)
  // The write fails while a sale of two is processed at the same time. Undoing the receipt must
  // not undo the sale, so the stock ends at 12 - 2 = 10 with the sale as the only movement.
  failNextWrite('lpbRecords')
  const items = [{ productId: kopi.id, name: kopi.name, price: 5000, qty: 2 }]
  await Promise.all([save(), transactionRepository.processTransaction({ id: 'TRX-1', cashier: 'Budi', items })])
  expect(toastText()).toBe('Faktur LPB gagal disimpan. Stok tidak diubah.')
  expect([await stockOf(kopi), pos.lpbRecords, pos.mutations.map(({ type }) => type)]).toEqual([10, [], ['OUT_SALE']])
  // The draft is not filled again, so this second try proves that the failure left it whole: 10 +
  // 10 = 20.
  await save()
  expect(await stockOf(kopi)).toBe(20)
})

test('a double press saves once, and what is added meanwhile stays in the draft', async () => {
  await open()
  add(kopi, 10)
  // Neither save is awaited before the next line, so the three pieces join the draft while the ten
  // are being stored. The stock rises by ten once, from 12 to 22, and the draft keeps 13 - 10 = 3.
  const saving = Promise.all([save(''), save('')])
  add(kopi, 3)
  await saving
  expect(await stockOf(kopi)).toBe(22)
  expect(pos.lpbRecords).toMatchObject([{ id: expect.stringMatching(/^INV-STR-UJI1-K1-\d{8}-[0-9A-F]{8}$/) }])
  expect(host.velLpbDraft).toMatchObject([{ id: kopi.id, qty: 3 }])
})

test('an invoice number counts once, also when the older dialog has entered it', async () => {
  // The stored id differs from the one this dialog would build for 77, so comparing ids would miss
  // the duplicate; it has to be found by the invoice number, with or without its prefix.
  await open({ lpbRecords: [{ id: `INV-${STORE_ID}-K1-OLD`, invoiceNo: '77' }] })
  add(kopi)
  await save('INV-77')
  expect(toastText()).toBe('Nomor faktur INV-77 sudah pernah disimpan. Stok tidak diubah.')
  expect([await stockOf(kopi), host.velLpbDraft.length]).toEqual([12, 1])
})

test('text that is left in the search is refused by its words, and never received', async () => {
  await open()
  add(kopi)
  fill('lpb-product-search', 'gu')
  await save()
  expect([toastText(), document.activeElement?.id]).toEqual([
    '"gu" belum dipilih dari daftar produk.',
    'lpb-product-search',
  ])
  // The shortcut is held to the same rule as the save: two letters that happen to match a product
  // must not bring it into stock.
  press('Enter', { ctrlKey: true })
  expect([fieldValue('lpb-product-search'), pos.lpbRecords, host.velLpbDraft.length]).toEqual(['gu', [], 1])
  // The add button does accept the same text, since pressing it asks for the product that the
  // search finds.
  click('[data-pos-action="add-lpb-item-search"]')
  expect(host.velLpbDraft.map(({ name }) => name)).toEqual(['Kopi A', 'Gula B'])
})

test("a carton's pieces go with it when another article is picked, and typed ones stay", async () => {
  await open({ products: [{ ...kopi, barcodeDus: '18990011', dusQty: 24 }, gula, mie] })
  scanKeys('18990011')
  expect(fieldValue('lpb-qty-input')).toBe('24')
  fill('lpb-product-search', 'gula')
  press('Enter')
  expect([fieldValue('lpb-product-search'), fieldValue('lpb-qty-input')]).toEqual(['Gula B (899002)', ''])
  // The same figure as the carton's, but typed by hand. It survives the next pick, so what counts
  // is where the quantity came from and not its value.
  fill('lpb-qty-input', 24)
  fill('lpb-product-search', 'mie')
  press('Enter')
  expect(fieldValue('lpb-qty-input')).toBe('24')
})

test('a new cost holds for what is scanned of the same article afterwards, a carton or a piece', async () => {
  await open({ products: [{ ...kopi, barcodeDus: '18990011', dusQty: 24 }] })
  scanKeys('18990011')
  fill('lpb-cost-input', 3700)
  // Each scan ends the line before it, and the typed cost has to carry over to the next one: 24 +
  // 24 + 1 = 49 pieces, all at 3700.
  for (const code of ['18990011', kopi.barcode]) scanKeys(code)
  await save()
  expect(pos.lpbRecords[0]?.items).toMatchObject([{ qty: 49, costPrice: 3700 }])
})

test('a cancelled delivery is entered anew under its number, once somebody has said that it is the same', async () => {
  await open()
  add(kopi, 10)
  await save()
  const [asked] = await Promise.all([answerConfirm('yes'), host.voidVelLpb('INV-77')])
  expect(asked).toContain('Barang yang sudah dihitung sejak datang tetap sesuai hitungannya.')
  press('F7')
  add(kopi, 1)
  // Not awaited, because this save stops at the question whether the goods are the cancelled ones
  // or new.
  const leaving = save()
  await expect.poll(isModalDialogOpen).toBe(true)
  scanKeys(mie.barcode)
  // The second half of a double press meets what lies beside the question.
  click('velmoran-confirm-modal')
  expect(isModalDialogOpen()).toBe(true)
  // Refusing is a way back to the form and not an answer: no second receipt may appear, and the
  // number stays typed in.
  refuseQuestion()
  await leaving
  expect([isVisible('lpb-tab-content-form'), fieldValue('lpb-invoice-no'), pos.lpbRecords.length]).toEqual([
    true,
    '77',
    1,
  ])
  const [question] = await Promise.all([answerWhich('Input ulang faktur INV-77'), save()])
  expect(question).toContain('INV-77 (Distributor, ')
  expect(toastText()).toContain('Faktur LPB #INV-77 (TUNAI) Disimpan')
  // The cancelled receipt keeps its id, so the new one takes the suffix -2 and both stay on
  // record, the newer first.
  expect(pos.lpbRecords.map((receipt) => [receipt.id, isCancelledRecord(receipt)])).toEqual([
    [`${RECEIPT_ID}-2`, false],
    [RECEIPT_ID, true],
  ])
  // From 12 the first receipt gave 22, its void took it back to 12, and the new entry of one piece
  // makes 13.
  expect(await stockOf(kopi)).toBe(13)
  // Two receipts now bear this number. The void has to reach the standing one, which brings the
  // stock from 13 to 12, and not stop at the cancelled one.
  await Promise.all([host.voidVelLpb('INV-77'), answerConfirm('yes')])
  expect(await stockOf(kopi)).toBe(12)
})

test("an invoice number is its supplier's own, and the same in any spelling", async () => {
  await open()
  // The last value tells whether a receipt may be saved. Letter case, spaces and the INV- prefix
  // make no difference to a number, nor do case and doubled spaces to a supplier. A blank supplier
  // is refused here too, as the number is already in use.
  const tries = [
    ['inv-77', 'CV Maju', true],
    ['77', 'cv  maju', false],
    [' INV-7 7', 'CV MAJU', false],
    ['77', '', false],
    ['77', 'PT Dua', true],
    ['Inv-77', 'PT Dua', false],
    ['77', 'PT Tiga', true],
  ] as const
  for (const [invoice, supplier, isNew] of tries) {
    const before = pos.lpbRecords.length
    press('F7')
    // A refused save leaves its line in the draft, so adding again would make two pieces and spoil
    // the final sum of 12 + 3 = 15.
    if (host.velLpbDraft.length === 0) add(kopi)
    fill('lpb-supplier-name', supplier)
    await save(invoice)
    expect([invoice, supplier, pos.lpbRecords.length > before]).toEqual([invoice, supplier, isNew])
  }
  // Three suppliers share the number, so the later receipts are told apart by a suffix, and their
  // stock movements must point to the suffixed id.
  expect(pos.lpbRecords.map(({ id }) => id)).toEqual([`${RECEIPT_ID}-3`, `${RECEIPT_ID}-2`, RECEIPT_ID])
  expect(pos.mutations[0]?.lpbId).toBe(`${RECEIPT_ID}-3`)
  expect(await stockOf(kopi)).toBe(15)
})

test('a refused last line stops the save, and a pick that was wiped from the search is not received', async () => {
  await open()
  add(kopi)
  // The line is still pending, so the save tries to add it first. Its negative cost is refused,
  // and that must stop the whole receipt instead of storing it without the line.
  pick(mie, 5, -1)
  await save()
  expect([toastText(), pos.lpbRecords]).toEqual(['HPP / Harga Beli tidak boleh bernilai negatif!', []])
  // Emptying the search drops the pick behind it; the quantity and cost left in their fields must
  // not bring the product back.
  fill('lpb-product-search', '')
  await save()
  expect(pos.lpbRecords[0]?.items.map(({ name }) => name)).toEqual(['Kopi A'])
})

test('reopening keeps the receipt as it was left, and "Batal" ends it', async () => {
  await open()
  fill('lpb-supplier-name', 'CV Maju')
  add(kopi)
  add(mie)
  // Takes away the first line and leaves the second, so reopening must show the draft as edited
  // and not as first entered.
  click('[data-pos-action="remove-vel-lpb-item"]')
  press('Escape')
  press('F7')
  expect([fieldValue('lpb-supplier-name'), textOf('lpb-draft-container')]).toEqual([
    'CV Maju',
    'Mie C 1 pcs × Rp 2.400 · 899003 Rp 2.400',
  ])
  click('[data-pos-action="cancel-vel-lpb"]')
  expect(await answerConfirm('yes')).toContain('akan dihapus dari faktur')
  await expect.poll(() => isVisible('vel-modal-lpb')).toBe(false)
  press('F7')
  expect([fieldValue('lpb-supplier-name'), host.velLpbDraft]).toEqual(['', []])
})

test('neither a receipt nor its void moves a deleted product with the same barcode', async () => {
  // Placed ahead of the active product, so a search by barcode that ignored isActive would find
  // this one first.
  const dead = product('A-DEAD', { barcode: kopi.barcode, isActive: false, stock: 7 })
  await open({ products: [dead, kopi] })
  fill('lpb-product-search', kopi.barcode)
  click('[data-pos-action="add-lpb-item-search"]')
  await save()
  expect([await stockOf(dead), await stockOf(kopi)]).toEqual([7, 13])
  await Promise.all([host.voidVelLpb('INV-77'), answerConfirm('yes')])
  expect([await stockOf(dead), await stockOf(kopi)]).toEqual([7, 12])
})

test('a line whose product was deleted while the draft waited goes to its successor', async () => {
  const former = product('A-FORMER', { barcode: '899777', stock: 7 })
  await open({ products: [former, kopi] })
  add(former, 5)
  // While the line waits, its product is deactivated and the barcode passes to another. The line
  // still holds the former id, so the save has to follow the barcode: 12 + 5 = 17 for the
  // successor, and the former stays at 7.
  await pos.saveRecords({
    products: [
      { ...former, isActive: false },
      { ...kopi, barcode: former.barcode },
    ],
  })
  await save()
  expect([await stockOf(former), await stockOf(kopi), pos.lpbRecords[0]?.items[0]?.productId]).toEqual([7, 17, kopi.id])
})

test("an article scanned after the supplier's name is picked, and the invoice's own code stays in its field", async () => {
  await open()
  // Puts the cursor in the invoice field, where a scanned code that belongs to no product is to
  // stay as the number.
  fill('lpb-invoice-no', '')
  scanKeys('20261226001')
  fill('lpb-supplier-name', 'CV Maju')
  // The cursor stands in the supplier's field, yet the code of a known article has to go to the
  // search and leave the name as it was.
  scanKeys(kopi.barcode)
  const fields = ['lpb-invoice-no', 'lpb-supplier-name', 'lpb-product-search']
  expect(fields.map(fieldValue)).toEqual(['20261226001', 'CV Maju', 'Kopi A (899001)'])
})

test("a product that gets its store's id with the receipt is found again by the void", async () => {
  await open()
  // The id lacks the store's part and the barcode is empty, so after the save changes the id, the
  // void cannot fall back on the barcode to find the product.
  const pulled = { ...product('X', { stock: 1 }), id: 'PRD-X', barcode: '' }
  pos.products.push(pulled)
  add(pulled, 5)
  await save()
  await Promise.all([host.voidVelLpb(RECEIPT_ID), answerConfirm('yes')])
  await reloadShop()
  // Read after a reload, so it holds for storage as well. A single match shows that the change of
  // id made no second product, and the stock is back at 1 + 5 - 5 = 1.
  expect(pos.products.filter(({ name }) => name === 'X')).toMatchObject([{ id: `PRD-${STORE_ID}-X`, stock: 1 }])
})

test('a void needs an official, takes the goods back once, and still shows after a power cut', async () => {
  // The line of zero pieces counts among the two products shown, but must not produce a stock
  // movement of its own.
  const items = [
    { productId: gula.id, name: gula.name, qty: 10, costPrice: 100 },
    { productId: kopi.id, qty: 0 },
  ]
  const printer = await open({ user: cashier, lpbRecords: [{ id: RECEIPT_ID, note: 'pagi', items, synced: true }] })
  await approveAs(storeHead)
  click('lpb-tab-btn-history')
  click('[data-pos-action="toggle-vel-lpb-detail"]')
  // A cashier sees dots in place of purchase values even after an official has opened the dialog.
  expect(textOf('lpb-history-container')).toMatch(/ •••••• 2 SKU .+ Tutup Rincian Item .+ Gula B 10 pcs ••••••/)
  expect(textOf('lpb-history-container')).not.toContain('Rp')
  click('[data-pos-action="print-vel-lpb-receipt"]')
  // The slip shows purchase prices, so printing asks for an approval of its own; the one given on
  // opening does not cover it.
  expect(await approveAs(owner)).toBe('Otorisasi Cetak Bukti LPB (Memuat Harga Beli)')
  expect(flat(await printer.nextSlip())).toContain(RECEIPT_ID)
  await withPowerCut(async () => {
    click('[data-pos-action="void-vel-lpb"]')
    await approveAs(storeHead)
    expect(await answerConfirm('yes')).toContain('Stok dari 2 produk (10 qty)')
    await expect.poll(toastText).toBe(`LPB ${RECEIPT_ID} dibatalkan & stok telah dikembalikan tanpa memotong Profit.`)
    expect(textOf('lpb-history-container')).toMatch(/DIBATALKAN .+ Oleh Dewi \(.+\) \| pagi .+ Rincian Item Cetak$/)
  })
  // One is left of ten: nine were sold, and still are when the receipt is entered anew.
  expect(await stockOf(gula)).toBe(-9)
  expect(pos.mutations).toMatchObject([
    { type: 'ADJUST', qty: -10, operator: 'Dewi', note: `Pembatalan LPB ${RECEIPT_ID} (-10 pcs) oleh Dewi` },
  ])
  // The receipt came in as synced. The void has to clear that mark, or the cancellation would not
  // count as something still to be sent.
  expect(pos.lpbRecords[0]?.synced).toBe(false)
  await callGlobal('voidVelLpb', RECEIPT_ID)
  expect(toastText()).toBe(`Dokumen LPB ${RECEIPT_ID} sudah dibatalkan sebelumnya.`)
})

test('a void that cannot be written leaves the receipt standing', async () => {
  await open({ lpbRecords: [{ id: RECEIPT_ID, items: [{ productId: kopi.id, qty: 2 }] }] })
  // The movements fail to be written, and the receipt must not be marked as cancelled on its own:
  // stock and receipt change together or not at all.
  failNextWrite('mutations')
  await Promise.all([host.voidVelLpb(RECEIPT_ID), answerConfirm('yes')])
  expect(toastText()).toBe(`Pembatalan LPB ${RECEIPT_ID} gagal disimpan. Stok tidak diubah.`)
  expect([await stockOf(kopi), isCancelledRecord(pos.lpbRecords[0])]).toEqual([12, false])
})
