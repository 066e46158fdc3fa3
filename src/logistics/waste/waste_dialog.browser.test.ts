/*
 * Drives the waste dialog and the older damage form on a mounted page, from the user's input down
 * to what is stored. A test opens a shop with chosen products, claims and user, acts through
 * clicks or the host's methods, and compares notices, stock and records. Many of them also break
 * something on purpose, such as a write, the object store or the opening of the database, to show
 * that stock and documents change together or not at all. Reloading the shop tells what was stored
 * from what was only in memory.
 */
import { describe, expect, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { scanKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  pressTwice,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { scan, sell, stockOf } from '../../../test/support/selling.js'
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
import { formatNumericDate, type ProductRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { pos } from '../../store/state/pos.js'
import { logisticsModalWidget as host } from '../host.js'

/**
 * Has neither a status nor a compensation type, yet the tests below see it as pending and settle
 * it with goods. Both sync flags start as true, so a test can show that a settlement turns them
 * back to false.
 */
const goodsClaim = {
  id: 'SRT-1',
  supplierName: 'CV Maju',
  productId: kopi.id,
  productName: kopi.name,
  barcode: kopi.barcode,
  qty: 3,
  totalClaim: 12_500,
  synced: true,
  cloudSynced: true,
}
const moneyClaim = { ...goodsClaim, compensationType: 'CREDIT_NOTE' }

/**
 * The picks and tabs are set on the host by hand, because it is one module object shared by the
 * tests and would otherwise keep what an earlier test left there.
 */
async function open(options: ShopOptions = {}, activeVelWasteTab = 'pemusnahan') {
  await testShop({ user: owner, ...options })
  mountPage()
  const picks = { selectedWasteProduct: null, selectedSupReturnProduct: null }
  Object.assign(host, { ...picks, activeVelWasteTab, activeVelWasteSubTab: 'klaim' })
  callGlobal('openVelModal', 'vel-modal-waste')
}

/**
 * Hands back the promise of the save without awaiting it, so a test can start two saves side by
 * side.
 */
function writeOff({ id }: ProductRecord, qty: number | string): Promise<void> {
  click('vel-waste-tab-pemusnahan')
  host.selectLogisticsProduct(id, 'waste')
  fill('waste-qty-input', qty)
  return host.saveVelWaste()
}

function sendBack({ id }: ProductRecord, qty: number | string, supplier = 'CV Maju'): Promise<void> {
  click('vel-waste-tab-retur')
  fill('sup-return-supplier-name', supplier)
  host.selectLogisticsProduct(id, 'sup-return')
  fill('sup-return-qty-input', qty)
  return host.saveVelSupplierReturn()
}

/**
 * The confirmation and its answer have to run together: the settlement ends only once the question
 * is answered, so awaiting it first would never return.
 */
const takeGoods = (id = 'SRT-1') => Promise.all([host.confirmSupplierReplacementReceived(id), answerConfirm('yes')])
const takeCash = () => Promise.all([host.confirmSupplierCreditSettled('SRT-1', 'CASH_DRAWER'), answerConfirm('yes')])

describe('a write-off', () => {
  test('lowers the stock, books the loss and outlives a power cut', async () => {
    // The cost price is 0, but the effective unit cost is 5.000, so 3 pieces must give a loss of
    // 15.000 in the preview, the record and the movement alike.
    await open({ products: [{ ...kopi, costPrice: 0 }] })
    await host.saveVelWaste()
    expect([toastText(), pos.wasteRecords]).toEqual(['Harap pilih produk yang rusak / dibuang!', []])
    host.selectLogisticsProduct(kopi.id, 'waste')
    fill('waste-qty-input', '3')
    fill('waste-reason-select', 'Lainnya')
    expect(textOf('vel-waste-pane-pemusnahan')).toMatch(
      /Kopi A Stok: 12 pcs · HPP: Rp 5.000 .+ -3 pcs \(Sisa: 9 pcs\) .+ -Rp 15.000 \(Beban Kerugian Toko\)/,
    )
    // Everything checked after this block, the history as well as the stock of 12 - 3 = 9, has to
    // have outlived the cut.
    await withPowerCut(async () => {
      click('[data-pos-action="save-vel-waste"]')
      await expect.poll(toastText).toBe('BAP Barang Rusak "Kopi A" (-3 pcs) disimpan! Beban HPP: -Rp 15.000.')
    })
    expect(textOf('waste-bap-history-list')).toMatch(
      /^BAP Pemusnahan .+ \d\d\.\d\d\.\d\d Kopi A 3 pcs · HPP -Rp 15.000 Lainnya \(Barang rusak \/ dibuang fisik\) · Oleh: Budi -3 pcs$/,
    )
    expect(await stockOf(kopi)).toBe(9)
    expect(pos.wasteRecords).toMatchObject([{ productId: kopi.id, qty: 3, costPrice: 5000, totalLoss: 15_000 }])
    const note = 'BAP Pemusnahan [Lainnya]: Barang rusak / dibuang fisik'
    expect(pos.mutations).toMatchObject([{ type: 'OUT_DAMAGE', qty: -3, costPrice: 5000, totalLoss: 15_000, note }])
  })

  test('goes below zero only after a yes', async () => {
    await open()
    // The first attempt is answered with no and the second with yes. Gula has 1 piece, so the
    // stock stays at 1 and then becomes 1 - 4 = -3.
    vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true)
    await writeOff(gula, 4)
    expect(await stockOf(gula)).toBe(1)
    await writeOff(gula, 4)
    expect(await stockOf(gula)).toBe(-3)
  })

  test('needs an official, and still names the cashier', async () => {
    await open({ user: cashier })
    // This approval opens the dialog. The write-off asks for another one, so the first doesn't
    // carry over.
    await approveAs(storeHead)
    // The call returns while its approval is still open, since the approval is only given on the
    // next line. That is why the record is polled for.
    await writeOff(kopi, 1)
    expect(await approveAs(storeHead)).toContain('Otorisasi Pemusnahan Barang (BAP Waste)')
    await expect.poll(() => pos.wasteRecords).toMatchObject([{ operator: 'Sari' }])
  })

  test('reopens on the picked product as it is now, unless that has been deleted', async () => {
    await open()
    host.selectLogisticsProduct(mie.id, 'waste')
    // The sale comes after the pick, so the held product is out of date: reopening must show 98
    // and not the stock from when it was picked.
    await sell(mie, 2)
    host.initVelWasteModal()
    expect(textOf('waste-current-stock')).toBe('Stok: 98 pcs')
    // Deleting a product means setting `isActive` to false; the record itself stays.
    await pos.saveRecords({ products: [{ ...mie, stock: 98, isActive: false }] })
    host.initVelWasteModal()
    expect(host.selectedWasteProduct).toBeNull()
  })

  // The keys of a scan land in whichever field has the focus. Quantity and notes must get their
  // old text back, while the search field takes the label of the scanned product.
  test.each([
    ['waste-qty-input', '2', '2'],
    ['waste-notes-input', 'bocor', 'bocor'],
    ['waste-product-search', 'Kopi A (899001)', 'Mie C (899003)'],
  ])('takes a barcode that is scanned into %s as the product', async (field, before, after) => {
    await open()
    fill(field, before)
    scanKeys(mie.barcode)
    expect([textOf('waste-product-name'), fieldValue(field)]).toEqual(['Mie C', after])
  })
})

// The last case lacks both the supplier and the quantity and expects the notice about the
// supplier, which pins the order of the checks. A name made of a space counts as empty.
test.each([
  [() => writeOff(kopi, 0), 'Harap masukkan jumlah barang rusak (Qty) minimal 1!', 'waste-qty-input'],
  [() => sendBack(kopi, ''), 'Harap masukkan jumlah produk retur (Qty) minimal 1!', 'sup-return-qty-input'],
  [
    () => sendBack(kopi, 0, ' '),
    'Harap masukkan nama Supplier / Distributor tujuan retur!',
    'sup-return-supplier-name',
  ],
])('refuses what is missing (%#)', async (save, text, field) => {
  await open()
  await save()
  expect([toastText(), document.activeElement?.id, pos.mutations]).toEqual([text, field, []])
})

describe.each([
  { save: writeOff, list: 'wasteRecords', failure: 'BAP Barang Rusak gagal disimpan. Stok tidak diubah.' },
  { save: sendBack, list: 'supplierReturns', failure: 'Retur supplier gagal disimpan. Stok tidak diubah.' },
] as const)('$list', ({ save, list, failure }) => {
  test('a failed save changes nothing and spares the sale beside it; a double press saves once', async () => {
    await open()
    failNextWrite(list)
    // The failing write belongs to the document alone, so the sale running beside it must go
    // through: 12 - 2 = 10, with the sale as the only movement. The double save that follows takes
    // 5 once, leaving 5 and one stored document.
    await Promise.all([save(kopi, 5), sell(kopi, 2)])
    expect([toastText(), await stockOf(kopi), pos[list]]).toEqual([failure, 10, []])
    expect(pos.mutations.map(({ type }) => type)).toEqual(['OUT_SALE'])
    await Promise.all([save(kopi, 5), save(kopi, 5)])
    expect([await stockOf(kopi), (await stored(list)).length]).toEqual([5, 1])
  })

  test('nothing is saved without an object store', async () => {
    await open()
    // Both documents move goods, and goods are refused without an object store. Only a settlement
    // in money may fall back to the mirror.
    indexedDbHelper.close()
    await save(kopi, 5)
    expect([toastText(), pos.mutations]).toEqual([failure, []])
  })
})

describe('a claim', () => {
  test('takes the goods out, and its replacement brings them back once', async () => {
    // The deleted product shares its barcode with Kopi A, so a lookup by barcode alone could pick
    // the wrong one. Its stock of 7 must not change in this test.
    const dead = product('A-DEAD', { barcode: kopi.barcode, isActive: false, stock: 7 })
    await open({ products: [dead, kopi] })
    await writeOff(kopi, 1)
    await sendBack(kopi, 3)
    expect(toastText()).toBe('Surat Retur ke "CV Maju" dibuat (-3 pcs). Klaim status: PENDING.')
    // 12 less 1 written off and 3 sent back leaves 8. The badge shows 1 because only the return
    // opens a claim.
    expect([await stockOf(kopi), textOf('vel-waste-pending-badge')]).toEqual([8, '1'])
    expect(textOf('sup-return-claims-list')).toMatch(
      /BELUM DIKLAIM .+ 3 pcs · Rp 10.500 \(Tukar barang baru\) · Barang cacat/,
    )
    await withPowerCut(async () => {
      click('[data-pos-action="confirm-supplier-replacement"]')
      expect(await answerConfirm('yes')).toContain('• Produk: Kopi A • Jumlah: +3 pcs')
      await expect.poll(toastText).toBe('Barang pengganti "Kopi A" (+3 pcs) berhasil diterima!')
    })
    expect(textOf('sup-return-claims-list')).toContain(`Diterima (+3 pcs) · ${formatNumericDate(new Date())}`)
    expect(isVisible('vel-waste-pending-badge')).toBe(false)
    // Confirming a settled claim ends before the question, so there is no answer to give here. The
    // stock stays at 8 + 3 = 11.
    await host.confirmSupplierReplacementReceived(pos.supplierReturns[0]?.id ?? '')
    expect(toastText()).toBe('Klaim ini sudah berstatus selesai!')
    expect([await stockOf(dead), await stockOf(kopi)]).toEqual([7, 11])
  })

  // The stocks are those of the deleted product and of Kopi A. With a shared barcode the 3 pieces
  // go to Kopi A, 12 + 3 = 15; with a barcode that no active product has, they go back to the
  // deleted one, 7 + 3 = 10.
  test.each([
    ['to its successor', kopi.barcode, [7, 15]],
    ['back to it while it has none', '899777', [10, 12]],
  ])('for a product that has been deleted since brings the goods %s', async (_, barcode, stocks) => {
    const dead = product('A-DEAD', { barcode, isActive: false, stock: 7 })
    await open({ products: [dead, kopi], supplierReturns: [{ ...goodsClaim, productId: dead.id, barcode }] })
    await takeGoods()
    expect([await stockOf(dead), await stockOf(kopi)]).toEqual(stocks)
  })

  test("finds its product again after that has got its store's id, and so does the history", async () => {
    await open()
    // Without a barcode these two can only be found by their id, and that id changes when the shop
    // is loaded again.
    const [x, y] = ['X', 'Y'].map((code) => ({ ...product(code, { stock: 5 }), id: `PRD-${code}`, barcode: '' }))
    // Narrows the types: destructured array items may count as undefined for the compiler.
    if (!x || !y) throw new Error('No products.')
    pos.products.push(x, y)
    await writeOff(x, 1)
    expect(element('waste-bap-history-list').children).toHaveLength(1)
    await sendBack(y, 2)
    await takeGoods(pos.supplierReturns[0]?.id)
    await reloadShop()
    // The stock of Y is back at 5 - 2 + 2 = 5, under an id that now contains the store.
    expect(pos.products.filter(({ name }) => name === 'Y')).toMatchObject([{ id: `PRD-${STORE_ID}-Y`, stock: 5 }])
  })

  test("paid in cash is in the drawer's target at the closing", async () => {
    await open({ supplierReturns: [moneyClaim] }, 'klaim')
    click('[data-settlement="CASH_DRAWER"]')
    expect(await answerConfirm('yes')).toContain('Target kas laci Klerk otomatis bertambah +Rp 12.500.')
    await expect.poll(() => textOf('sup-return-claims-list')).toContain('Tunai masuk laci (+Rp 12.500)')
    await reloadShop()
    // The settlement has to survive the reload with the terminal and cashier that took the money,
    // and with both sync flags reset.
    expect(pos.supplierReturns).toMatchObject([
      { terminalId: 'K1', operatorIn: 'Budi', synced: false, cloudSynced: false },
    ])
    // Money moves no goods, so there must be no movement.
    expect(pos.mutations).toEqual([])

    click('#vel-waste-pane-klaim [data-pos-action="close-vel-modal"]')
    scan(kopi)
    callGlobal('openCheckoutModal')
    fill('cash-received-input', 5000)
    await callGlobal('processPayment')
    callGlobal('openKlerkModal')
    // The target is 12.500 from the claim and 5.000 from the sale, so a count of 17.500 has to
    // give a difference of 0.
    fill('klerk-input-nominal', 17_500)
    click('btn-submit-klerk')
    await expect.poll(() => isVisible('klerk-result-section')).toBe(true)
    expect(textOf('klerk-result-diff')).toBe('Rp 0 (KLOP / PAS)')
    expect(await stored('supplierReturns')).toMatchObject([{ klerked: true, klerkId: pos.klerkHistory[0]?.id }])
  })

  // The first case reaches the money path through the check of the compensation type. The second
  // passes a text that isn't exactly 'CASH_DRAWER' and so becomes a credit note. The stock stays
  // at 12 in both.
  test.each([
    ['as goods', () => host.confirmSupplierReplacementReceived('SRT-1')],
    ['in a way that is not known', () => host.confirmSupplierCreditSettled('SRT-1', 'cash_drawer')],
  ])('for money that is settled %s comes off the invoice', async (_, settle) => {
    await open({ supplierReturns: [moneyClaim] })
    await Promise.all([settle(), answerConfirm('yes')])
    expect(toastText()).toBe('Klaim "Kopi A" selesai: Potong faktur / kas Owner (Rp 12.500).')
    expect([await stockOf(kopi), pos.supplierReturns[0]?.compensationType]).toEqual([12, 'CREDIT_NOTE'])
  })

  // For the goods claim the stock of 12 matters most: the claim's write fails, so the 3 pieces
  // booked with it must not arrive either.
  test.each([
    [goodsClaim, takeGoods, 'Konfirmasi barang pengganti gagal disimpan. Stok dan status klaim tidak diubah.'],
    [moneyClaim, takeCash, 'Gagal menyimpan penyelesaian klaim supplier.'],
  ])('stays open when its settlement fails (%#)', async (claim, settle, text) => {
    await open({ supplierReturns: [claim] })
    failNextWrite('supplierReturns')
    await settle()
    expect([toastText(), await stockOf(kopi), pos.supplierReturns[0]?.status]).toEqual([text, 12, 'PENDING'])
  })

  test('without an object store is settled in money only if the mirror takes it', async () => {
    await open({ supplierReturns: [moneyClaim] })
    indexedDbHelper.close()
    // A full local storage makes the mirror's write throw, so the settlement has nowhere to go and
    // the claim has to stay pending. Once `setItem` works again, the same settlement succeeds.
    const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('Full.', 'QuotaExceededError')
    })
    await takeCash()
    expect(pos.supplierReturns[0]?.status).toBe('PENDING')
    full.mockRestore()
    await takeCash()
    expect(localStorage.getItem('drovi_pos_supplier_returns')).toContain('"COMPLETED"')
  })

  test('stays open, also after a reload, when its settlement finds a database that won’t open', async () => {
    await open({ supplierReturns: [moneyClaim] })
    // A database that exists but won't open is not the same as having none. Local storage works
    // here, yet the mirror must not take the settlement, or it would say completed while the
    // database still holds the claim as open.
    const opening = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
      throw new DOMException('Internal error opening backing store', 'UnknownError')
    })
    await reloadShop()
    await takeCash()
    expect(toastText()).toBe('Gagal menyimpan penyelesaian klaim supplier.')
    await reloadShop()
    expect(pos.supplierReturns[0]?.status).toBe('PENDING')
    opening.mockRestore()
    // Nothing is reloaded after the database can open again, so the save has to open it by itself.
    await takeCash()
    expect((await stored('supplierReturns'))[0]?.status).toBe('COMPLETED')
  })

  test('that another tab settles while the question stands is not settled again', async () => {
    await open({ supplierReturns: [goodsClaim] })
    // Not awaited, so the question stays open while the store is changed underneath it.
    const asked = host.confirmSupplierReplacementReceived('SRT-1')
    const [claim] = await stored('supplierReturns')
    // Writes straight to the store, as another tab would, and leaves `pos` untouched. The second
    // look at the claim in memory therefore still finds it open, and only the check inside the
    // save can stop the settlement. The put needn't be awaited: a later transaction on the same
    // object store waits for it.
    indexedDbHelper.db
      ?.transaction('supplier_returns', 'readwrite')
      .objectStore('supplier_returns')
      .put({ ...claim, status: 'COMPLETED' })
    await Promise.all([asked, answerConfirm('yes')])
    expect([toastText(), await stockOf(kopi)]).toEqual(['Klaim ini sudah berstatus selesai!', 12])
  })
})

describe('the older form', () => {
  const SAVE = '[data-pos-action="save-stock-mutation"]'

  async function openOlder(options: ShopOptions = {}) {
    await testShop({ user: owner, ...options })
    mountPage()
    callGlobal('openVelModal', 'modal-mutations-waste')
  }

  test('books one movement for a double press, which the history shows without a document', async () => {
    // The deleted twin has the name and barcode of Kopi A and differs by id, so the movement must
    // reach the active one: 12 - 2 = 10.
    await openOlder({ products: [product('A-DEAD', { ...kopi, id: 'PRD-A-DEAD', isActive: false }), kopi] })
    fill('mut-qty', 2)
    pressTwice(SAVE)
    await expect.poll(toastText).toBe('Barang rusak Kopi A (2 pcs) berhasil dicatat!')
    expect(textOf('mutations-table-body')).toMatch(
      /\d\d:\d\d:\d\d Kopi A BAP Pemusnahan -2 Barang Rusak \/ Expired Budi$/,
    )
    expect(textOf('#mut-product-select :checked')).toBe('899001 - Kopi A (Stok: 10)')
    await reloadShop()
    expect([await stockOf(kopi), pos.wasteRecords]).toEqual([10, []])
    // The id has the form that the older form builds, with the store and the time in it. Its cost
    // of 3.500 for 2 pieces is the 7.000 that the history shows below.
    expect(pos.mutations).toMatchObject([{ id: expect.stringMatching(/^MUT-STR-UJI1-\d+-DAMAGE$/), costPrice: 3500 }])
    // There is no write-off document, so the history has to draw this row from the movement alone.
    host.renderVelWasteBapHistory()
    expect(element('waste-bap-history-list').textContent).toMatch(/2 Bks · HPP -Rp 7.000\s*Pemusnahan Barang Rusak/)
  })

  test('says when the write fails, and takes no approval in place of the right', async () => {
    await openOlder()
    failNextWrite('mutations')
    click(SAVE)
    await expect.poll(toastText).toMatch(/^Gagal mencatat barang rusak: .+\. Stok tidak diubah\.$/)
    // Takes the right away while the form is open. The refusal comes before anything is awaited,
    // so the notice can be read at once without polling.
    pos.saveCurrentUser({ ...cashier })
    click(SAVE)
    expect(toastText()).toBe('Akses ditolak: pencatatan mutasi barang rusak memerlukan otorisasi Pejabat Toko.')
    expect([await stockOf(gula), pos.mutations]).toEqual([1, []])
  })
})
