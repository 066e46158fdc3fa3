/*
 * Works shifts that cross midnight or change time zones, and checks that the cash comes out the
 * same wherever it is shown. The first test goes from a late evening to the next morning and
 * compares the screen, the slip, its reprint and the stock. The second hands the storage of one
 * device on from zone to zone, closes the same shift in two of them and expects nothing left to
 * close in the last.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { flat } from '../support/paper.js'
import {
  act,
  approve,
  checkOut,
  countDrawer,
  finishSale,
  openShift,
  payCash,
  signIn,
  takeBack,
} from './support/counter.js'
import { cashier, inPage, openTill, owner, product, sell, storedStock, storeHead, test } from './support/fixture.js'
import { plugInPrinter } from './support/printer.js'

const beras = product('BERAS', { name: 'Beras 1 kg', barcode: '899010', priceA: 10_000, stock: 20 })

/**
 * The opening cash stays out of the target: 60,000 in cash sales, less 20,000 dropped, 5,000 spent
 * and 10,000 given back, leaves 25,000. The QRIS sale of 4 at 10,000 counts in the turnover but
 * not in the drawer.
 */
const PAPER_ROWS = [
  'Trx: 2',
  'Modal Awal (Kas Laci): Rp 100.000',
  'Total Penjualan Tunai: Rp 60.000',
  'Total QRIS: Rp 40.000',
  'Setor Kas (Cash Drop): -Rp 20.000',
  'Pengeluaran (Laci): -Rp 5.000',
  'Retur Tunai: -Rp 10.000',
  'Target Kas Laci: Rp 25.000',
  'Kas Fisik Dihitung: Rp 25.000',
  'Selisih Kas: SESUAI (0)',
]

test('a night shift adds up to the rupiah: on screen, on paper, and after a reload', async ({ openShop }) => {
  const till = await openShop({ user: null, products: [beras] })
  await till.clock.setSystemTime('2026-07-04T23:05:00+07:00')
  await signIn(till, cashier)
  await openShift(till, 100_000)

  await ringUpRice(till, 4)
  await checkOut(till, 'qris')
  await finishSale(till)
  await ringUpRice(till, 6)
  await payCash(till, 100_000)

  let takeSlip = await plugInPrinter(till)
  await takeBack(till, storeHead)
  expect(await takeSlip()).toContain('Rp 10.000')

  await openFromMenu(till, 'vel-modal-cashdrop')
  await till.fill('#vel-cashdrop-amount', '20000')
  await act(till, 'save-vel-cashdrop')
  await approve(till, storeHead)
  expect(await takeSlip()).toContain('Rp 20.000')

  await till.clock.setSystemTime('2026-07-05T06:55:00+07:00')
  // Opening the till again loads a new page after midnight, so the printer has to be plugged in
  // anew, and the shift must be picked up from what was stored.
  await openTill(till)
  takeSlip = await plugInPrinter(till)
  await openFromMenu(till, 'vel-modal-expense')
  await till.fill('#vel-expense-amount', '5000')
  await till.fill('#vel-expense-notes', 'Kresek')
  await act(till, 'save-vel-expense')
  await approve(till, storeHead)
  await till.locator('#expense-history-container .item').waitFor()
  await till.click('#expense-history-footer button')

  await countDrawer(till, 25_000)
  const shown = ['modal-awal', 'target-val', 'diff', 'omzet-total'].map((id) => till.innerText(`#klerk-result-${id}`))
  expect(await Promise.all(shown)).toEqual([
    'Rp 100.000 (Tetap di Laci)',
    'Rp 25.000',
    'Rp 0 (KLOP / PAS)',
    'Rp 100.000',
  ])
  await act(till, 'print-klerk-receipt')
  const slip = await takeSlip()
  for (const row of PAPER_ROWS) expect(slip).toContain(row)
  await act(till, 'finish-klerk-session')

  await openTill(till)
  takeSlip = await plugInPrinter(till)
  await till.keyboard.press('F8')
  await till.locator('#klerk-already-closed-banner').waitFor()
  await till.click('#klerk-tab-btn-history')
  expect(flat(await till.innerText('#klerk-history-container'))).toMatch(/KLOP.*Omzet Rp 100\.000 · Setoran Rp 25\.000/)
  await act(till, 'reprint-vel-klerk')
  expect(withoutPrintTime(await takeSlip())).toBe(withoutPrintTime(slip))
  // Of 20 pieces 4 and 6 were sold and one came back.
  expect(await storedStock(till, beras)).toBe(11)
})

test('a shift that travels through time zones hands in its cash once', async ({ openShop, newDevice, errors }) => {
  errors.allow(/Failed to load resource|WebSocket/)
  const debt = { id: 'KBN-1', memberName: 'Ibu Tini', principalAmount: 90_000 }
  const home = await openShop({ user: owner, products: [beras], kasbonRecords: [debt] })
  const takeSlip = await plugInPrinter(home)
  await sell(home, 'TRX-1', [beras, 4])
  await home.keyboard.press('F3')
  await home.check('#vel-retur-check-0')
  await act(home, 'process-vel-retur')
  await takeSlip()
  await inPage(home, (app) => app.saveVelCashDrop(20_000))
  await inPage(home, (app) => app.velKasbonModalWidget.submitPayment({ kasbonId: 'KBN-1', amount: 30_000 }))
  await inPage(home, ({ openVelModal }) => openVelModal('vel-modal-expense'))
  await home.fill('#vel-expense-amount', '5000')
  await home.fill('#vel-expense-notes', 'Kresek')
  await act(home, 'save-vel-expense')
  await home.locator('#expense-history-container .item').waitFor()

  // At any hour, it is another day than in Jakarta at one of these places.
  const moveTo = async (from: Page, timezoneId: string) => {
    // Without this option the state holds cookies and local storage only, and the records would
    // stay behind.
    const storageState = await from.context().storageState({ indexedDB: true })
    return openTill(await newDevice({ timezoneId, storageState }))
  }
  const inTheWest = await moveTo(home, 'Pacific/Honolulu')
  // Both devices are made before either closes, so each of them holds the shift still open.
  const inTheEast = await moveTo(inTheWest, 'Pacific/Kiritimati')
  // Else it would hear of the western closing before its own.
  await inTheEast.context().setOffline(true)
  for (const till of [inTheWest, inTheEast]) {
    // The sale brought 40,000 and the debt payment 30,000. Less 10,000 for the return, 20,000
    // dropped and 5,000 spent, that makes 35,000.
    await countDrawer(till, 35_000)
    expect(await till.innerText('#klerk-result-diff')).toBe('Rp 0 (KLOP / PAS)')
  }
  const back = await moveTo(inTheEast, 'Asia/Jakarta')
  expect(await inPage(back, (app) => new app.KlerkRepository().hasAnythingToClose())).toBe(false)
})

function withoutPrintTime(slip: string): string {
  // The dot stops at the line's end, so the other rows of the slip stay in the comparison.
  return slip.replace(/Cetak:.*/, '')
}

async function ringUpRice(till: Page, qty: number): Promise<void> {
  await till.keyboard.press('F2')
  await till.keyboard.insertText(beras.barcode)
  await till.keyboard.press('Enter')
  // The selector names no product, so the cart must hold nothing but the rice. Tab leaves the
  // field, which makes the browser report the change.
  await till.fill('.pos-cart-item-row .item-qty', String(qty))
  await till.keyboard.press('Tab')
}

async function openFromMenu(till: Page, dialog: string): Promise<void> {
  await inPage(till, ({ openVelModal }, dialog) => openVelModal(dialog), dialog)
  // For the cashier, opening the dialog takes an approval of its own, besides the one at saving.
  // The owner in the second test opens it without this helper.
  await approve(till, storeHead)
}
