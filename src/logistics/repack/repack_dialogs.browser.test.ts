/*
 * Drives repacking through the page as a cashier would, in the menu's dialog, on the workbench and
 * through the service, and checks stock, costs, logs and print. Each test opens its own shop with
 * the same three products, fills a form with one of the two enter helpers, saves, and reads the
 * outcome through shelves. The sums rest on the figures of the bale and the pack below, so
 * changing one of those changes most expected texts.
 */
import { describe, expect, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { scanKeys } from '../../../test/support/keyboard.js'
import {
  approveAs,
  click,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { sell } from '../../../test/support/selling.js'
import {
  cashier,
  failNextWrite,
  owner,
  product,
  reloadShop,
  STORE_ID,
  stored,
  storeHead,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { formatLocalIsoDate, type ProductRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { selectedInventoryIds } from '../../printing/labels/label_selection.js'
import { pos } from '../../store/state/pos.js'
import { logisticsModalWidget as host } from '../host.js'
import { repackService } from './repack_service.js'
import { workbenchGlobals as workbench } from './workbench_dialog.js'

/**
 * Three bales at 100,000 each: two of them put 200,000 into the packs.
 */
const bale = product('BAL', {
  name: 'Makaroni Bal',
  barcode: '899100',
  unit: 'Bal',
  costPrice: 100_000,
  priceA: 120_000,
  stock: 3,
})
/**
 * Ten packs at 4,000 are on the shelf beforehand, worth 40,000 in an average.
 */
const pack = product('ECER', {
  name: 'Makaroni',
  barcode: '899200',
  unit: 'Bks',
  costPrice: 4000,
  priceA: 7000,
  stock: 10,
})
/**
 * Shares the pack's barcode and comes first in the product list, so a lookup that ignores isActive
 * would book onto this one. Its stock of 7 has to survive every repack.
 */
const dead = product('A-DEAD', { barcode: pack.barcode, isActive: false, stock: 7 })
const today = () => formatLocalIsoDate().replaceAll('-', '')

async function openShop(options: ShopOptions = {}) {
  await testShop({ user: owner, products: [dead, bale, pack], ...options })
  mountPage()
}

/**
 * The dialog is opened before anything is entered, since opening may empty the form.
 */
function enterInMenu(bales: number | string, packs: number | string, target = pack): void {
  callGlobal('openVelModal', 'vel-modal-repack')
  host.handleLogisticsScannedBarcode(bale.barcode, 'repack-origin')
  host.handleLogisticsScannedBarcode(target.barcode, 'repack-target')
  fill('repack-qty-origin', bales)
  fill('repack-qty-target', packs)
}

function enterOnWorkbench(bales: number, packs: number): void {
  workbench.executeOpenRepackModal(bale.id)
  fill('legacy-repack-target-search', pack.barcode)
  fill('repack-source-qty', bales)
  fill('repack-target-qty', packs)
}

/** Of the deleted product, the bale and the pack. */
async function shelves() {
  const figures = (products: ProductRecord[]) => products.map(({ stock, costPrice }) => `${stock} at ${costPrice}`)
  // Memory and storage must agree before the figures count, so each use also proves that the save
  // reached the device, or that a failed one left no trace in either.
  expect(figures(pos.products)).toEqual(figures(await stored('products')))
  return figures(pos.products)
}

describe("the menu's dialog", () => {
  test('turns bales into packs at the averaged cost, and outlives a power cut', async () => {
    await openShop()
    callGlobal('openVelModal', 'vel-modal-repack')
    fill('repack-origin-search', '')
    scanKeys(bale.barcode)
    scanKeys(pack.barcode)
    fill('repack-qty-origin', 2)
    fill('repack-qty-target', 40)
    // The preview already shows what will be left: 3 - 2 = 1 bale and 10 + 40 = 50 packs.
    expect(textOf('repack-summary-box')).toMatch(
      /-2 Bal \(Makaroni Bal, Sisa 1 Bal\) .+ \+40 Bks \(Makaroni, Total Jadi 50 Bks\)/,
    )
    await withPowerCut(async () => {
      click('[data-pos-action="execute-repack-process"]')
      await expect
        .poll(toastText)
        .toBe('Repack Sukses: -2 Bal "Makaroni Bal" -> +40 Bks "Makaroni" (HPP: Rp 4.800/pcs)')
    })
    // The average is (10 × 4,000 + 2 × 100,000) / 50 = 4,800. The bale keeps its own cost.
    expect(await shelves()).toEqual(['7 at 0', '1 at 100000', '50 at 4800'])
    expect(textOf('repack-history-container')).toMatch(
      /^RPK-STR-UJI1-K1-\d{8}-\w{8} .+ -2 Bal .+ \+40 Bks Petugas: Budi HPP ecer Rp 4.800\/Bks \(Modal Rp 200.000\)$/,
    )
    const printer = await plugInPrinter()
    click('#repack-history-container [data-pos-action="print-repack-receipt"]')
    expect(flat(await printer.nextSlip())).toMatch(/BUKTI REPACKING PRODUK .+ Makaroni Bal/)
    click('repack-tab-btn-form')
    expect(textOf('repack-origin-stock-val')).toBe('1 Bal')
  })

  // One case each for too little stock, an empty quantity and the same product on both sides. None
  // may leave a stock mutation behind.
  test.each([
    [4, 40, pack, 'Stok bahan asal "Makaroni Bal" tidak mencukupi! Tersedia: 3 Bal, diminta: 4'],
    [1, '', pack, 'Kuantiti repack asal dan hasil eceran harus diisi dengan angka lebih dari 0!'],
    [1, 40, bale, 'Produk asal dan tujuan repack tidak boleh sama!'],
  ])('refuses %s into %s', async (bales, packs, target, text) => {
    await openShop()
    enterInMenu(bales, packs, target)
    await host.executeRepackProcess()
    expect([toastText(), pos.mutations]).toEqual([text, []])
  })

  test('averages with what a sale that is still being saved leaves on the shelf', async () => {
    await openShop()
    enterInMenu(2, 40)
    // The sale takes all ten packs while the repack is under way. With an empty shelf there is
    // nothing to average, so the cost is 200,000 / 40 = 5,000; a plan made from the stock before
    // the sale would give 4,800.
    await Promise.all([sell(pack, 10), host.executeRepackProcess()])
    expect(await shelves()).toContain('40 at 5000')
  })
})

// Both dialogs have to pass the same run, so they are told apart only by how they are filled and
// which function saves.
test.each([
  ['menu', enterInMenu, host.executeRepackProcess],
  ['workbench', enterOnWorkbench, workbench.executeRepacking],
])(
  '%s: a failed save changes nothing and spares the sale beside it; a double press saves once',
  async (_, enter, save) => {
    await openShop()
    enter(1, 20)
    failNextWrite('repackLogs')
    await Promise.all([save(), sell(pack, 10)])
    expect(toastText()).toMatch(/^Repack gagal disimpan: Penyimpanan perangkat penuh/)
    // The sale alone got through: ten packs are gone, the bales are untouched, and the one
    // mutation is the sale's.
    expect([await shelves(), pos.repackLogs, pos.mutations.length]).toEqual([
      ['7 at 0', '3 at 100000', '0 at 4000'],
      [],
      1,
    ])
    // The form is not filled again, which shows that the failed save kept it. Two calls at once
    // book one bale, not two, and 100,000 / 20 gives 5,000.
    await Promise.all([save(), save()])
    expect([await shelves(), pos.repackLogs.length]).toEqual([['7 at 0', '2 at 100000', '20 at 5000'], 1])
  },
)

describe('the workbench', () => {
  test('previews, books in the name of who approved, and prints proof and stickers', async () => {
    await openShop({ user: cashier })
    const printer = await plugInPrinter()
    enterOnWorkbench(0.7, 15)
    fill('repack-packaging-cost', 500)
    // A cashier sees dots for the costs, but the sales value stays readable: 15 × 7,000 = 105,000.
    expect(textOf('repack-main-form-card')).toMatch(
      /Modal\): ••+ .+ 3 ➔ 2.3 Bal .+ 10 ➔ 25 Bks .+ Repack: ••+ .+ Pcs: ••+ \/ Bks .+ Rp 105.000 .+ Keuntungan: ••+/,
    )
    click('[data-pos-action="execute-repacking"]')
    await approveAs(storeHead)
    await expect.poll(() => isVisible('repack-success-card')).toBe(true)
    // The packs cost (0.7 × 100,000 + 15 × 500) / 15 = 5,166.67, rounded to 5,167. The ten older
    // packs do not enter into it, so the workbench starts on "new" and not on an average.
    expect(await shelves()).toEqual(['7 at 0', '2.3 at 100000', '25 at 5167'])
    expect(pos.repackLogs).toMatchObject([{ id: `RPK-${STORE_ID}-${today()}-0001`, operator: 'Dewi' }])
    expect(textOf('repack-success-card')).toContain('•••••• / Bks')
    click('btn-repack-succ-print-receipt')
    expect(flat(await printer.nextSlip())).toMatch(/TOKO UJI .+ Makaroni Bal .+ 77.500/)
    click('btn-repack-succ-print-sticker')
    expect([isVisible('modal-repack'), isVisible('modal-print-label')]).toEqual([false, true])
    // The sticker dialog takes over the pack and one copy for each of the 15 made.
    expect([[...selectedInventoryIds], fieldValue('label-print-copies')]).toEqual([[pack.id], '15'])
  })

  test('takes no negative packaging cost off the cost of the packs', async () => {
    await openShop()
    enterOnWorkbench(1, 20)
    fill('repack-packaging-cost', -500)
    // The negative amount counts as zero: 100,000 / 20 = 5,000 a pack, and a profit of 40,000 on
    // sales of 140,000 is 29 per cent.
    expect(textOf('repack-main-form-card')).toMatch(/Rp 100.000 .+ Rp 5.000 \/ Bks .+ Rp 140.000 .+ \+29%/)
    await workbench.executeRepacking()
    expect(await shelves()).toContain('30 at 5000')
  })

  test('takes a barcode that is scanned into a quantity as the product', async () => {
    await openShop()
    workbench.executeOpenRepackModal(bale.id)
    fill('repack-target-qty', 24)
    scanKeys(pack.barcode)
    // The scan arrives while a quantity was the last field filled, and its digits must not be left
    // behind the 24.
    expect([fieldValue('repack-target-select'), fieldValue('repack-target-qty')]).toEqual([pack.id, '24'])
  })

  test('goes below zero only after a yes, and leaves a stock that can be read', async () => {
    await openShop()
    // The first question is answered with no, the second with yes.
    vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true)
    enterOnWorkbench(3.1, 10)
    click('[name="repack-hpp-mode"][value="keep"]')
    await workbench.executeRepacking()
    expect(pos.mutations).toEqual([])
    await workbench.executeRepacking()
    // Plain floating point makes 3 - 3.1 into -0.10000000000000009, so the stock has to be
    // rounded. With "keep" the packs stay at 4,000.
    expect(await shelves()).toEqual(['7 at 0', '-0.1 at 100000', '20 at 4000'])
  })

  // The log already holds number 0002 without a terminal in it. K1 writes its ids the same way and
  // must move on to 0003, while the K2 in the other id keeps its 0002 distinct.
  test.each([
    ['K1', '0003'],
    ['K2', '0002'],
  ])('on %s takes a number that no other repack has', async (terminalSlot, number) => {
    await openShop({
      shift: { terminalSlot },
      settings: { terminalSlot },
      repackLogs: [{ id: `RPK-${STORE_ID}-${today()}-0002` }],
    })
    enterOnWorkbench(1, 10)
    await workbench.executeRepacking()
    expect(textOf('repack-succ-id')).toBe(`RPK-${STORE_ID}-${terminalSlot === 'K1' ? '' : 'K2-'}${today()}-${number}`)
  })

  test('prints through the system from a window of its own, or says that there is none', async () => {
    // An old record without totals or units: the proof has to derive 2 × 500 = 1,000 in all and
    // 1,000 / 4 = 250 a pack. The markup in the name must come out as text.
    const repackLogs = [
      { id: 'RPK-1', sourceProductName: '<i>Bal</i>', sourceQty: 2, sourceCostPrice: 500, targetQty: 4 },
    ]
    await openShop({ settings: { printerDriverMode: 'system' }, repackLogs })
    const slip = document.body.appendChild(document.createElement('iframe')).contentWindow
    if (slip) slip.print = () => {}
    // The first call gets the frame as its window, the second gets none, as when a browser blocks
    // the popup.
    vi.spyOn(window, 'open').mockReturnValueOnce(slip).mockReturnValueOnce(null)
    await workbench.openRepackModal()
    click('btn-repack-tab-history')
    await workbench.printRepackReceipt('RPK-1')
    expect(slip?.document.body.textContent).toMatch(/<i>Bal<\/i>\s+Qty: -2 Bal.+Rp 250 \/ Pcs.+TOTAL MODAL: Rp 1.000/s)
    await workbench.printRepackReceipt('RPK-1')
    expect(toastText()).toMatch(/^Gagal cetak bukti repacking: /)
  })
})

test('a filter of the workbench draws two hundred of its matches, and keeps the chosen one', async () => {
  const last = product('Kopi Akhir')
  await openShop({ products: [...Array.from({ length: 229 }, (_, index) => product(`Kopi ${index}`)), last] })
  await workbench.openRepackModal(last.id)
  fill('repack-source-search', 'kopi')
  expect(fieldValue('repack-source-select')).toBe(last.id)
  // Of 230 matches the first 200 are drawn, and the chosen one on top of them because it comes
  // last: 230 - 201 = 29 remain.
  await expect
    .poll(() => textOf('#repack-source-select > :last-child'))
    .toBe('29 produk lainnya. Ketik untuk mempersempit.')
})

test('the service repacks by a ratio, in whole packs and within the stock', async () => {
  await openShop()
  const request = { sourceProductId: bale.id, targetProductId: pack.id, sourceQty: 3, conversionRatio: 2.5 }
  expect(repackService.executeRepacking({ ...request, sourceProductId: 'x' }).message).toBe(
    'Produk sumber tidak ditemukan.',
  )
  // 3 × 2.5 = 7.5 is cut down to 7 whole packs.
  expect(repackService.executeRepacking(request).message).toBe('Berhasil memecah 3 Bal menjadi 7 Bks!')
  expect(repackService.executeRepacking(request).message).toBe('Stok sumber tidak mencukupi (Tersedia: 0, Diminta: 3).')
  await reloadShop()
  // The cost follows the ratio and not the packs made: 100,000 / 2.5 = 40,000. The refused second
  // call adds no log.
  expect([await shelves(), pos.repackLogs.length]).toEqual([['7 at 0', '0 at 100000', '17 at 40000'], 1])

  failNextWrite()
  const { saved } = repackService.executeRepacking({ ...request, sourceProductId: pack.id, targetProductId: bale.id })
  // The service answers before the write is done; whoever needs to know whether it lasted waits
  // for saved.
  expect(await saved).toMatchObject({ success: false })
})
