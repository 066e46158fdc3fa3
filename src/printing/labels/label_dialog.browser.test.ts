/*
 * Drives the label dialog by clicks and field input, from the selection through the preview and
 * the picker to the printer and the system's print sheet. All tests but the last begin with
 * `openLabels`, which sets up the shop, mounts the page, sets the selection and opens the dialog,
 * in that order. The selection is module state that outlives a dialog, so it is replaced before
 * each such opening. The last test looks at the markup of a single label.
 */
import { expect, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import {
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { gula, kopi, mie, product, testShop } from '../../../test/support/shop.js'
import { lookup } from '../../globals.js'
import { printerService } from '../printer_service.js'
import { openBatchPrintModal, openSinglePrintModal } from './label_dialog.js'
import { generateSingleLabelHtml } from './label_printing.js'
import { getSelectedProductsList, replaceSelection } from './label_selection.js'

/**
 * Inactive but in stock, and the next one is the reverse: the pair tells a filter by activity from
 * a filter by stock.
 */
const retired = product('LAMA', { name: 'Lama', stock: 3, isActive: false })
const soldOut = { ...gula, stock: 0, category: 'Sembako' }

/**
 * With nothing in `selected`, the opening itself chooses every active product.
 */
async function openLabels(options: ShopOptions = {}, selected: string[] = []): Promise<void> {
  await testShop(options)
  mountPage()
  replaceSelection(selected)
  openBatchPrintModal()
}

const press = (action: string) => click(`#modal-print-label [data-pos-action="${action}"]`)
const chosen = () =>
  getSelectedProductsList()
    .map(({ name }) => name)
    .sort()
const texts = (selector: string) => [...document.querySelectorAll(selector)].map((each) => flat(each.textContent ?? ''))

test('the selection: all that is sold at first, then by the three buttons, or one product alone', async () => {
  await openLabels({ products: [kopi, soldOut, retired] })
  expect(chosen()).toEqual(['Gula B', 'Kopi A'])
  press('select-instock-labels-printing')
  // This button goes by stock alone, so the retired product comes in and the sold-out one drops
  // out.
  expect(chosen()).toEqual(['Kopi A', 'Lama'])
  press('select-all-labels-printing')
  // The active products join what is already chosen: Kopi A and Lama stay, Gula B is added.
  expect(textOf('label-print-products-summary')).toBe('3 produk dipilih')
  openSinglePrintModal(kopi.id)
  // A batch opening fills only an empty selection, so the single product stays alone.
  openBatchPrintModal()
  expect(chosen()).toEqual(['Kopi A'])

  press('clear-labels-selection')
  expect(textOf('label-preview-container')).toBe(
    'Belum ada produk dipilih. Buka daftar produk lalu centang produk yang akan dicetak.',
  )
  // The button is greyed but still takes the press, which is what brings up the warning.
  press('execute-print-labels-bluetooth')
  expect(toastText()).toContain('Harap pilih minimal 1 produk untuk dicetak!')
})

test('the preview counts every label but draws four, and the format follows the mode', async () => {
  await openLabels({ products: [...'ABCDEF'].map((name) => product(name, { priceA: 12_500 })) })
  click('[data-copies="10"]')
  // Six products at ten copies each.
  expect(textOf('label-print-total-count')).toBe('60')
  expect(texts('.label-preview output')).toEqual(Array(4).fill('Rp 12.500'))
  expect(texts('.label-preview > p')).toEqual(['+ 2 produk lainnya ikut tercetak'])

  fill('label-print-format', 'a4-grid')
  expect(lookup('currentLabelFormat')).toBe('a4-grid')
  // The new mode brings its own format and overrides the grid chosen by hand.
  click('btn-mode-sticker')
  expect([lookup('currentLabelMode'), fieldValue('label-print-format')]).toEqual(['sticker', 'sticker-50x30'])
  expect(textOf('btn-print-labels-bluetooth')).toBe('Cetak Stiker Barcode')
  // The preview puts only prices into `output`, and a sticker has none.
  expect(texts('.label-preview output')).toEqual([])
})

test('the picker lists forty by name, more on request, and searches categories too', async () => {
  // With the sold-out product these make 46 rows; the retired one isn't listed.
  const many = Array.from({ length: 45 }, (_, index) => product(`Teh ${index}`, { stock: 9 }))
  await openLabels({ products: [...many, soldOut, retired] }, [soldOut.id])
  click('btn-toggle-label-picker')
  const rows = () => texts('#label-picker-product-list label')
  expect(rows()).toHaveLength(40)
  // Gula sorts before every Teh, so its ticked row is among the first forty.
  expect(texts('#label-picker-product-list label:has(:checked)')).toEqual(['Gula BPLU 899002 · Habis'])
  expect(textOf('#label-picker-product-list .load-more p')).toBe('Menampilkan 40 dari 46 produk (6 lainnya)')
  click('#label-picker-product-list [data-load-more="all"]')
  expect(rows()).toHaveLength(46)

  // Trimmed and in lower case, this matches the category of the sold-out product and no name.
  fill('label-picker-search', ' SEMBAKO')
  expect(rows()).toHaveLength(1)
  // Typed markup has to come back as text in the message, not as an element.
  fill('label-picker-search', '<b>')
  expect(textOf('label-picker-product-list')).toBe('Tidak ada produk yang cocok dengan "<b>".')
  openBatchPrintModal()
  expect(isVisible('label-product-picker-panel')).toBe(false)
  click('btn-toggle-label-picker')
  // Opening the dialog again has emptied the search, so the list is no longer narrowed to nothing.
  expect(rows().length).toBeGreaterThan(1)
})

test('a tick in the picker is a tick in the inventory, and keeps the search and the focus', async () => {
  await openLabels({ products: [kopi, mie, soldOut] }, [kopi.id])
  click('btn-toggle-label-picker')
  fill('label-picker-search', 'mie')
  click('#label-picker-product-list input')
  expect([chosen(), textOf('label-print-total-count')]).toEqual([['Kopi A', 'Mie C'], '2'])
  // The tick redraws the list, and the checkbox must still have the focus afterwards.
  expect(texts('#label-picker-product-list label:has(:checked:focus) strong')).toEqual(['Mie C'])
  expect(texts('#inventory-batch-count')).toEqual(['2 produk dipilih'])
  click('#label-picker-product-list input')
  // The unticked row stays in view because the search for it still holds.
  expect([chosen(), texts('#label-picker-product-list strong')]).toEqual([['Kopi A'], ['Mie C']])
})

test('the printer gets the copies pass by pass, and only once for two presses', async () => {
  await openLabels({ products: [gula, kopi] })
  const printer = await plugInPrinter()
  fill('label-print-copies', 2)
  press('execute-print-labels-bluetooth')
  // This second call comes while the first is still busy and is dropped; otherwise there would be
  // eight slips instead of four.
  void lookup('executePrintLabels')?.()
  await expect.poll(toastText).toBe('✅ Cetak 4 label (Label Harga) selesai!')
  await printer.nextSlip()
  // Each pass prints every product once, where the system sheet puts the copies of a product side
  // by side.
  expect(printer.slips().map((slip) => /\|\|\|(\d+)/.exec(slip)?.[1])).toEqual(['899002', '899001', '899002', '899001'])
})

test('the system sheet keeps the copies together, and leaves nothing of itself to the next receipt', async () => {
  // The stub keeps a real print dialog from opening and counts the calls.
  const print = vi.spyOn(window, 'print').mockImplementation(() => {})
  await openLabels({ products: [gula, kopi], settings: { printerDriverMode: 'system' } })
  fill('label-print-copies', 2)
  press('execute-print-labels-bluetooth')
  await expect.poll(() => print.mock.calls.length).toBe(1)
  const page = element('printable-receipt-container')
  expect(page.className).toBe('print-label-mode print-format-thermal-58 hidden')
  expect(texts('.shelf-tag-title')).toEqual(['Gula B', 'Gula B', 'Kopi A', 'Kopi A'])
  // Tear lines stand only between labels, so four labels have three.
  expect(texts('.label-tear-line')).toHaveLength(3)

  await printerService.printReceiptUniversal({ id: 'TRX-7' }, true)
  // The label classes must be gone by now, or they would still apply to the receipt.
  expect([print.mock.calls.length, page.className]).toEqual([2, 'hidden'])
  expect(page.textContent).toContain('No: TRX-7')
})

test('a shelf label names a wholesale price only when it is lower', async () => {
  await testShop()
  expect(generateSingleLabelHtml(mie, 'shelf')).toMatch(/Grosir ≥5 pcs:.*@Rp 3\.200/)
  // A wholesale price equal to the normal one is no offer, so the banner is left out.
  expect(generateSingleLabelHtml({ ...mie, wholesalePrice: mie.price }, 'shelf')).not.toContain('Grosir')
  expect(generateSingleLabelHtml(mie, 'sticker')).not.toContain('Rp')
})
