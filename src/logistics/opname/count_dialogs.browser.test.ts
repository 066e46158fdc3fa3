/*
 * Drives three ways of counting stock: the list with its scanner and buttons, the sheet of the
 * whole store, and the single count for embedders. The tests open a shop of their own, enter
 * figures, save, and compare toasts, stock and movements. Unless a test sets its own, the stock is
 * kopi 12, gula 1 and mie 100, and the expected figures are worked out from these. Much of it is
 * about telling a typed figure from one that follows the stock, or from digits that a scanner sent
 * through a field.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { scanKeys, typeKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { sell, stockOf } from '../../../test/support/selling.js'
import {
  cashier,
  failNextWrite,
  gula,
  kopi,
  mie,
  owner,
  product,
  reloadShop,
  storeHead,
  testShop,
} from '../../../test/support/shop.js'
import { moveStock } from '../../../test/support/sync.js'
import type { ProductRecord } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { focusField } from '../../shell/page_elements.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { pos } from '../../store/state/pos.js'
import { logisticsModalWidget as host } from '../host.js'
import { countedLines, dropLines, linesOfNow } from './count_list.js'
import { stockOpnameService } from './stock_opname_service.js'

/** Without a line, so that nothing waits for what another till has sold. */
async function openShop(options: ShopOptions = {}) {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await testShop({ user: owner, ...options })
  mountPage()
  // The selected product and the lines live in modules, not in the page, so mounting alone doesn't
  // reset them.
  host.selectedSoProduct = null
  dropLines(countedLines)
}

/** Between the last key of a hand and the scanner's first. The clock stands still then: a busy machine makes no pause. */
function pause(): void {
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 300)
}

describe('the count of a list', () => {
  function count({ id }: ProductRecord, counted: number | string): void {
    host.selectLogisticsProduct(id, 'so')
    // A newly added line stands on top, so the first field found is the one of this product.
    fill('#so-items-list input', counted)
  }

  test('books what differs, and never moves a deleted product with the same barcode', async () => {
    // Shares its barcode with kopi, so a scan matches two products and has to take the active one.
    const dead = product('A-DEAD', { barcode: kopi.barcode, isActive: false, stock: 7 })
    await openShop({ products: [dead, kopi, gula, mie] })
    press('F6')
    // Kopi goes from 12 to 10, gula is scanned without a figure and stays at 1, and mie goes from
    // 100 to 103.
    for (const [{ barcode }, counted] of [
      [kopi, '10'],
      [gula, ''],
      [mie, '103'],
    ] as const) {
      scanKeys(barcode)
      typeKeys(counted)
    }
    // A second scan of a listed product adds no line.
    scanKeys(kopi.barcode)
    expect(toastText()).toBe('Kopi A sudah ada di daftar SO')
    expect(textOf('so-items-list')).toMatch(/^Mie C .+ \+3 .+ Gula B .+ 0 \(Klop\) .+ Kopi A .+ Sistem: 12 pcs -2 /)
    await host.saveVelSo()
    expect(toastText()).toBe('Hasil SO untuk 2 produk berhasil disimpan!')
    // The amount is 2 missing pieces at a cost of 3,500 each.
    expect(textOf('so-history-container')).toMatch(
      /\d \w{3} \d{4}, \d\d\.\d\d · Petugas: Budi Stock Opname: -2 pcs \(Stock opname multi-item\) -2 HPP -Rp 7.000/,
    )
    await reloadShop()
    expect(await Promise.all([dead, kopi, gula, mie].map(stockOf))).toEqual([7, 10, 1, 103])
    // Ids end in the line's place in the list: mie is 0, kopi is 2, and gula at 1 books nothing.
    expect(pos.mutations.map(({ id, type }) => `${type} ${id.at(-1)}`).sort()).toEqual(['SO_MINUS 2', 'SO_PLUS 0'])
  })

  test('a line that nobody typed into follows the stock, also half a bale and what a scan has run through', async () => {
    // Neither half a piece nor a stock below zero may hold up the save, since nobody typed these
    // figures.
    const half = { ...kopi, stock: 2.5 }
    const oversold = { ...gula, stock: -3 }
    const teh = product('TEH', { barcode: '899777', stock: 9 })
    await openShop({ products: [half, oversold, mie, teh] })
    press('F6')
    for (const { barcode } of [half, oversold, mie]) scanKeys(barcode)
    press('Escape')
    await sell(mie, 4)
    press('F6')
    scanKeys(teh.barcode)
    typeKeys('7')
    const field = `#so-items-list input[data-product-id="${mie.id}"]`
    // The scan starts while mie's field has the focus; afterwards the field must show 96 again,
    // which is 100 less the 4 sold.
    focusField(element(field))
    scanKeys(teh.barcode)
    expect(fieldValue(field)).toBe('96')
    await host.saveVelSo()
    expect(toastText()).toBe(`Hasil SO "${teh.name}" disimpan! Stok kini: 7.`)
    expect(await Promise.all([half, oversold, mie, teh].map(stockOf))).toEqual([2.5, -3, 96, 7])
  })

  test.each([
    ['that the books have too', kopi, '12'],
    ['that begins like a barcode', { ...kopi, stock: 89 }, '89'],
  ])(
    'a figure %s is a count where it was typed, and not where a scan has run through it',
    async (_, counted, figure) => {
      // Its stock of 89 looks like the start of a barcode, so the digits of a scan passing through
      // the field could pass for a count that agrees.
      const untouched = { ...gula, stock: 89 }
      await openShop({ products: [counted, untouched, mie] })
      press('F6')
      scanKeys(counted.barcode)
      typeKeys(figure)
      // Without a gap, the figure just typed could be taken for the start of the scan that
      // follows.
      pause()
      for (const { barcode } of [untouched, mie]) scanKeys(barcode)
      await host.saveVelSo()
      await host.saveVelSo()
      expect(toastText()).toBe('Stok fisik sudah sesuai dengan stok komputer. Tidak ada mutasi yang dibuat.')
      // A single movement of 0 records that the product was counted and found right, even after
      // two saves; the products that were merely scanned leave none.
      expect(pos.mutations.map(({ productId, qty, soData }) => [productId, qty, soData?.counted])).toEqual([
        [counted.id, 0, counted.stock],
      ])
    },
  )

  test('what is sold elsewhere while a scan runs through a figure stays sold', async () => {
    await openShop()
    press('F6')
    host.selectLogisticsProduct(kopi.id, 'so')
    typeKeys('89')
    await pos.saveRecords({ products: [{ ...kopi, stock: 10 }] })
    // Hands back 12, the figure from before the digits. The stock has become 10 meanwhile, and
    // taking 12 for a count would bring the 2 sold pieces back.
    host.setVelSoItemQty(kopi.id, '12', false)
    expect([fieldValue('#so-items-list input'), linesOfNow()]).toMatchObject(['10', [{ physStock: 10 }]])
  })

  test('a barcode from a scanner as slow as fingers counts nothing, whichever product had the field before', async () => {
    // The barcodes begin with 8, and so do the stocks, so the digits typed into a field pass
    // through values that resemble the figure in it.
    const products = [8, 897, 84].map((stock, at) => product(`P${at}`, { barcode: `899100210542${at}`, stock }))
    await openShop({ products })
    press('F6')
    for (const { barcode } of products) typeKeys(barcode, 'Enter')
    expect(linesOfNow().map(({ physStock }) => physStock)).toEqual([84, 897, 8])
  })

  test('an emptied figure is none: the save names the product, and it stays to be counted', async () => {
    await openShop()
    press('F6')
    count(kopi, 9)
    count(gula, '')
    expect(textOf('so-items-list')).toMatch(/^Gula B .+ Belum dihitung/)
    await host.saveVelSo()
    expect(toastText()).toBe('Hasil SO "Kopi A" disimpan! Stok kini: 9. Belum dihitung: Gula B.')
    await host.saveVelSo()
    // Just the emptied line is left now: nothing is booked, the warning names it and the form
    // stays open.
    expect([toastText(), isVisible('so-items-list')]).toEqual(['Belum dihitung: Gula B.', true])
    expect([await stockOf(kopi), await stockOf(gula)]).toEqual([9, 1])
    click('[data-pos-action="inc-vel-so-qty"]')
    expect(linesOfNow()).toMatchObject([{ name: 'Gula B', physStock: 1 }])
  })

  test('what is typed takes the place of a figure that follows the stock while the field is in use', async () => {
    await openShop()
    press('F6')
    host.selectLogisticsProduct(kopi.id, 'so')
    await pos.saveRecords({ products: [{ ...kopi, stock: 10 }] })
    refreshProductScreens()
    expect(fieldValue('#so-items-list input')).toBe('10')
    // The figure must be replaced as a whole; added to the 10, the digit would make 109 or 910.
    typeKeys('9')
    expect(fieldValue('#so-items-list input')).toBe('9')
  })

  test('a count stops at zero, and typing is left alone', async () => {
    // A quote in the id shows whether the markup and the buttons cope with one.
    await openShop({ products: [{ ...gula, id: `${gula.id}"` }] })
    press('F6')
    host.selectVelSoProduct(pos.products[0])
    fill('#so-items-list input', -4)
    // The field keeps -4 as typed, but it counts as 0, which is 1 below the stock.
    expect([fieldValue('#so-items-list input'), textOf('[data-so-diff-badge]')]).toEqual(['-4', '-1'])
    click('[data-pos-action="dec-vel-so-qty"]')
    expect(fieldValue('#so-items-list input')).toBe('0')
    // Back from 0 to 1, which is the stock, so the save finds no difference.
    click('[data-pos-action="inc-vel-so-qty"]')
    await host.saveVelSo()
    expect(toastText()).toBe('Stok fisik sudah sesuai dengan stok komputer. Tidak ada mutasi yang dibuat.')
    click('[data-pos-action="remove-vel-so-item"]')
    await answerConfirm('yes')
    await expect.poll(() => textOf('btn-save-vel-so')).toBe('Simpan hasil SO (0 produk)')
  })

  test('the movement makes up the difference to a sale that was still being written', async () => {
    await openShop()
    press('F6')
    count(kopi, 15)
    // The count of 15 was there before the sale, so the 2 sold come off it as well: 13 against a
    // stock of 10 is +3, the same as 15 against 12.
    await Promise.all([sell(kopi, 2), host.saveVelSo()])
    expect(await stockOf(kopi)).toBe(13)
    expect(pos.mutations[0]).toMatchObject({ qty: 3, note: 'Stock Opname: +3 pcs (Penyesuaian Fisik Rak)' })
  })

  test('a typed count gives nothing back that was sold since', async () => {
    await openShop()
    press('F6')
    count(kopi, 10)
    count(mie, 90)
    press('Escape')
    await sell(kopi, 4)
    pos.currentUser = storeHead
    press('F6')
    // Kopi's stock is 12 less the 4 sold, 8, and its count of 10 less the same 4 is 6, still 2
    // short.
    expect(textOf('so-items-list')).toMatch(
      /^Mie C .+ Sistem: 100 pcs · Dihitung Budi -10 .+ Kopi A .+ Sistem: 8 pcs · Dihitung Budi -2 /,
    )
    const [mieField, kopiField] = [mie, kopi].map(({ id }) => `#so-items-list input[data-product-id="${id}"]`) as [
      string,
      string,
    ]
    expect(toastText()).toBe('Daftar ini berisi 2 hitungan Budi. Periksa sebelum disimpan atas nama Anda.')
    expect(fieldValue(kopiField)).toBe('6')
    focusField(element(mieField))
    // The 3 sold lower mie's stock to 97 and its count from 90 to 87, while the field is in use
    // and must keep the focus.
    await moveStock({ type: 'OUT_SALE', productId: mie.id, qty: 3 })
    refreshProductScreens()
    expect([fieldValue(mieField), document.activeElement]).toEqual(['87', element(mieField)])
    // A figure typed anew counts against the stock of now: 95 against 97.
    fill(mieField, 95)
    expect(textOf('so-items-list')).toMatch(/^Mie C .+ Sistem: 97 pcs -2 /)
    await host.saveVelSo()
    expect([await stockOf(kopi), await stockOf(mie), countedLines]).toEqual([6, 95, []])
    expect(pos.mutations.filter(({ type }) => type === 'SO_MINUS').map(({ qty }) => qty)).toEqual([-2, -2])
  })

  test('a failed save keeps the list; a double press saves once; a line added meanwhile stays', async () => {
    await openShop()
    press('F6')
    count(kopi, 9)
    failNextWrite('mutations')
    await host.saveVelSo()
    expect([toastText(), await stockOf(kopi)]).toEqual(['Stock Opname gagal disimpan. Stok tidak diubah.', 12])
    // The second press meets a running save and books nothing, and mie joins the list before the
    // first has finished.
    const saving = Promise.all([host.saveVelSo(), host.saveVelSo()])
    count(mie, 1)
    await saving
    // One movement in all: the failed save left none, and the double press made one.
    expect([toastText(), pos.mutations.length]).toEqual(['Hasil SO "Kopi A" disimpan! Stok kini: 9.', 1])
    expect(linesOfNow()).toMatchObject([{ name: 'Mie C', physStock: 1 }])
    expect(isVisible('so-items-list')).toBe(true)
  })

  test('a count that is corrected while it is being saved stands as it was typed', async () => {
    await openShop()
    press('F6')
    count(kopi, 9)
    const saving = host.saveVelSo()
    // Typed after the save of 9 has begun. The line must not be dropped along with what was saved,
    // so that the second save can book 8.
    count(kopi, 8)
    await saving
    await host.saveVelSo()
    expect(await stockOf(kopi)).toBe(8)
  })

  test('is not saved without an object store', async () => {
    await openShop()
    callGlobal('openVelModal', 'vel-modal-so')
    count(kopi, 3)
    // Closed after the count was typed, so it is the save that meets the closed store.
    indexedDbHelper.close()
    await host.saveVelSo()
    expect([toastText(), await stockOf(kopi)]).toEqual(['Stock Opname gagal disimpan. Stok tidak diubah.', 12])
  })

  test('the history goes by type and note, and leaves corrections by hand out', async () => {
    // M1 has the type of a count but the note of a correction by hand; M2 has another type but a
    // note that names Stock Opname; M3 has neither. So M2 alone is listed.
    const mutations = [
      { id: 'M1', type: 'SO_MINUS', productName: 'Tangan', note: 'Koreksi stok manual (3 → 2)' },
      { id: 'M2', type: 'IN_SUPPLIER', productName: 'Catatan', note: 'Dari Stock Opname' },
      { id: 'M3', type: 'OUT_SALE', productName: 'Jual' },
    ]
    await openShop({ mutations })
    press('F6')
    click('so-tab-btn-history')
    expect(textOf('so-history-container').match(/Tangan|Catatan|Jual/g)).toEqual(['Catatan'])
  })
})

describe('the sheet of the whole store', () => {
  const fieldOf = ({ id }: ProductRecord) => `#so-table-body input[data-product-id="${id}"]`

  test('books only what was counted, also when the search hides it, in the name of the approver', async () => {
    // This cashier may see the costs but needs approval twice, to open the sheet and to save it.
    await openShop({ user: { ...cashier, canViewFinancials: true } })
    await callGlobal('openStockOpnameModal')
    await approveAs(storeHead)
    fill(fieldOf(kopi), 9)
    // One step up from 9 makes 10, so 2 are missing: 7,000 at cost and 10,000 at the selling
    // price.
    click(`[data-pos-action="so-count-step"][data-product-id="${kopi.id}"]`)
    const cells = [...element(`[data-counted="${kopi.id}"]`).children].map(({ textContent }) => textContent)
    expect(cells).toEqual(['2', '899001', 'Kopi A+1', '12', '', '-2 (Minus/Hilang)', 'Rp -7.000'])
    expect(['plus', 'minus', 'nominal'].map((id) => textOf(`so-summary-${id}`))).toEqual([
      '+0 pcs',
      '-2 pcs',
      'Rp -7.000',
    ])
    // Mie was not counted, so this sale must not turn into a difference.
    await sell(mie, 3)
    fill('so-search-input', 'gula')
    // The summary covers the rows that the search leaves, and kopi isn't among them; its count is
    // booked all the same.
    await expect.poll(() => textOf('so-summary-minus')).toBe('-0 pcs')
    click('[data-pos-action="execute-stock-adjustment"]')
    await approveAs(storeHead)
    await expect.poll(toastText).toBe('Sukses! 1 produk berhasil disesuaikan dengan stok fisik.')
    expect([await stockOf(kopi), await stockOf(mie), isVisible('modal-stock-opname')]).toEqual([10, 97, false])
    expect(pos.mutations[0]).toMatchObject({
      operator: 'KEPALA TOKO Dewi (1002)',
      note: 'Penyesuaian Fisik Stock Opname (-2)',
      totalCostDiff: -7000,
      totalSellDiff: -10_000,
    })
  })

  test('an emptied figure is none', async () => {
    await openShop()
    callGlobal('openVelModal', 'modal-stock-opname')
    fill(fieldOf(gula), '')
    expect(textOf(`[data-counted="${gula.id}"]`)).toContain('Belum dihitung')
    await callGlobal('executeStockAdjustment')
    // With nothing but an emptied figure, nothing is booked and the sheet stays open.
    expect([toastText(), isVisible('modal-stock-opname')]).toEqual(['Belum dihitung: Gula B.', true])
    fill(fieldOf(kopi), 9)
    await callGlobal('executeStockAdjustment')
    expect(toastText()).toBe('Sukses! 1 produk berhasil disesuaikan dengan stok fisik. Belum dihitung: Gula B.')
    expect([await stockOf(kopi), await stockOf(gula)]).toEqual([9, 1])
  })

  test('asks before a negative count', async () => {
    await openShop()
    const confirm = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true)
    onTestFinished(() => confirm.mockRestore())
    callGlobal('openVelModal', 'modal-stock-opname')
    fill(fieldOf(gula), -2)
    await callGlobal('executeStockAdjustment')
    expect(confirm).toHaveBeenCalledWith(
      'Peringatan: stok akhir akan menjadi negatif.\n\n• Gula B: -2 pcs\n\nTetap simpan penyesuaian ini?',
    )
    expect([toastText(), await stockOf(gula)]).toEqual(['Penyesuaian dibatalkan. Stok tidak diubah.', 1])
    await callGlobal('executeStockAdjustment')
    // Once confirmed, the sheet books a figure below zero, unlike the list, where it counts as 0.
    expect(await stockOf(gula)).toBe(-2)
  })

  test('a barcode scanned into a count is a search, and the count stays', async () => {
    await openShop()
    await callGlobal('openStockOpnameModal')
    focusField(element(fieldOf(kopi)))
    typeKeys('7')
    scanKeys(mie.barcode)
    // The 7 typed before the scan is kept without the digits of the barcode, which go to the
    // search.
    expect([lookup('soPhysicalCounts'), fieldValue('so-search-input')]).toEqual([{ [kopi.id]: 7 }, mie.barcode])
  })

  test('draws fifty rows, and sums up those beyond them too', async () => {
    const products = Array.from({ length: 120 }, (_, index) => product(`P${index + 100}`))
    await openShop({ products })
    await callGlobal('openStockOpnameModal')
    expect(textOf('so-load-more-row')).toContain('Menampilkan 50 dari 120 produk (70 produk lainnya)')
    // This product has no row yet, so the change is handed over directly. A count of 4 giving +4
    // means that its stock is 0.
    callGlobal('onSoCountChange', products.at(-1)?.id ?? '', '4')
    expect(textOf('so-summary-plus')).toBe('+4 pcs')
    click('#so-load-more-row [data-limit="120"]')
    expect(document.querySelectorAll('#so-table-body tr')).toHaveLength(120)
    expect(isVisible('#modal-stock-opname .empty')).toBe(false)
    fill('so-search-input', 'tiada')
    await expect.poll(() => isVisible('#modal-stock-opname .empty')).toBe(true)
  })
})

test("the embedders' single count stops at zero", async () => {
  await openShop()
  // The -5 is raised to 0, so 12 pieces at a cost of 3,500 each are written off: 42,000.
  const { message, record } = stockOpnameService.executeSingleAdjustment({ productId: kopi.id, physicalStock: -5 })
  expect(message).toBe('Stok "Kopi A" berhasil disesuaikan dari 12 menjadi 0 (DEFICIT).')
  await reloadShop()
  expect([record?.totalCostDiff, await stockOf(kopi)]).toEqual([-42_000, 0])

  failNextWrite()
  // The result is returned at once; whether it was also written shows when saved resolves.
  const { saved } = stockOpnameService.executeSingleAdjustment({ productId: kopi.id, physicalStock: 3 })
  expect(await saved).toMatchObject({ success: false })
})
