/*
 * Plays two days at one till and an afternoon at a second, and checks the program's cash figures
 * against an independent tally. Each `Drawer` method drives the page first and then books the same
 * movement in `cash`, while `float` keeps what the running shift began with. `countFloat` compares
 * the tally with the amount the till offers, and `close` hands in the difference between the two.
 * A movement made with no shift open therefore shows up in the next float offered. The calls must
 * follow the order in which a till allows them, since the tally is carried from shift to shift.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { formatRupiah, STORAGE_KEYS } from '../../src/domain/index.js'
import {
  act,
  approve,
  chooseFromMenu,
  countDrawer,
  leaveMenu,
  openShift,
  payCash,
  scan,
  signIn,
} from './support/counter.js'
import { cashier, inPage, owner, product, storeHead, test } from './support/fixture.js'
import { plugInPrinter } from './support/printer.js'

const rice = product('BERAS', { name: 'Beras 1 kg', barcode: '899010', priceA: 10_000, stock: 90 })
const debt = { id: 'KBN-1', memberName: 'Ibu Tini', principalAmount: 900_000 }

/** A till with a book of the cash that really lies in its drawer, written by whoever puts it in or takes it out. */
class Drawer {
  readonly till: Page
  cash = 0
  float = 0

  constructor(till: Page) {
    this.till = till
  }

  /** Signs in, reads which float the till offers, and puts in what is typed instead. */
  async open(person: typeof cashier, typed?: number): Promise<void> {
    await signIn(this.till, person)
    await this.countFloat(typed)
  }

  /**
   * With nothing typed, the float is what the tally says lies in the drawer. `open` passes its own
   * `typed` on, and an undefined one also falls back to this default.
   */
  async countFloat(typed = this.cash): Promise<void> {
    // An empty tally has nothing to compare, so the check is skipped at the first opening of a
    // drawer.
    if (this.cash > 0) expect(await this.offered()).toBe(this.cash)
    await openShift(this.till, typed)
    this.cash = typed
    this.float = typed
  }

  async sell(pieces: number): Promise<void> {
    await scan(this.till, ...Array<string>(pieces).fill(rice.barcode))
    await payCash(this.till, pieces * rice.priceA)
    this.cash += pieces * rice.priceA
  }

  /** Whoever has no shift is led to its opening, and finds the amount as it was typed. */
  async takeInstalment(amount: number, needsShift = false): Promise<void> {
    await chooseFromMenu(this.till, 'Kasbon & Piutang')
    await act(this.till, 'kasbon-open-pay')
    await this.till.fill('#vel-kasbon-pay-amount', String(amount))
    await act(this.till, 'kasbon-submit-pay')
    // The first submit has led to the opening of a shift, so the payment must be submitted again
    // once the float is counted. The amount isn't typed a second time: if it had been lost, the
    // later closing would not agree.
    if (needsShift) {
      await this.countFloat()
      await act(this.till, 'kasbon-submit-pay')
    }
    await this.till.locator('#vel-kasbon-pay-panel').waitFor({ state: 'hidden' })
    await leaveMenu(this.till)
    this.cash += amount
  }

  async spend(amount: number): Promise<void> {
    await chooseFromMenu(this.till, 'Pengeluaran Lain-lain')
    await this.till.fill('#vel-expense-amount', String(amount))
    await this.till.fill('#vel-expense-notes', 'Kresek')
    await act(this.till, 'save-vel-expense')
    await this.till.locator('#expense-history-container .item').first().waitFor()
    await leaveMenu(this.till)
    this.cash -= amount
  }

  async drop(amount: number): Promise<void> {
    await chooseFromMenu(this.till, 'Tarik Kas / Drop')
    await this.till.fill('#vel-cashdrop-amount', String(amount))
    await act(this.till, 'save-vel-cashdrop')
    await this.till.locator('#cashdrop-tab-btn-history[aria-selected="true"]').waitFor()
    await leaveMenu(this.till)
    this.cash -= amount
  }

  async refund(): Promise<void> {
    await this.till.keyboard.press('F3')
    await this.till.check('#vel-retur-check-0')
    await act(this.till, 'process-vel-retur')
    await this.till.locator('#vel-modal-retur').waitFor({ state: 'hidden' })
    this.cash -= rice.priceA
  }

  /** An honest count agrees. What was counted is handed in. */
  async close(): Promise<void> {
    // Only what came on top of the float is counted. In the first shift that is 220,000 - 200,000
    // = 20,000.
    const handedIn = this.cash - this.float
    await countDrawer(this.till, handedIn)
    expect(await this.till.innerText('#klerk-result-diff')).toBe('Rp 0 (KLOP / PAS)')
    await act(this.till, 'finish-klerk-session')
    await act(this.till, 'close-shift-modal-to-standby')
    // The surplus has been handed in and the float stays behind, so this is what the next opening
    // must offer.
    this.cash = this.float
  }

  async logOut(): Promise<void> {
    await this.till.click('#btn-open-vel-drawer')
    await this.till.click('#btn-drawer-logout-kasir')
    await this.till.locator('#modal-login-view-step1').waitFor()
  }

  private async offered(): Promise<number> {
    // The field shows dots between the thousands, which `Number` would read as a decimal point:
    // 75.000 has to become 75000.
    return Number((await this.till.inputValue('#step2-initial-cash')).replaceAll('.', ''))
  }
}

test('whatever moves cash between two shifts is counted once, by the next closing of its drawer', {
  timeout: 480_000,
}, async ({ openShop }) => {
  const shop = { user: null, products: [rice], kasbonRecords: [debt] }
  const first = new Drawer(await openShop(shop))
  const takeSlip = await plugInPrinter(first.till)
  await first.till.clock.setSystemTime('2026-07-04T07:00:00+07:00')
  await first.open(storeHead, 200_000)
  await first.sell(2)
  await first.close()
  // The first shift is closed by now, so the instalment opens a new one with the 200,000 left in
  // the drawer. The closing after the next sign-in hands in exactly these 30,000.
  await first.takeInstalment(30_000, true)
  await first.logOut()
  await signIn(first.till, storeHead)
  await first.close()
  await first.logOut()

  // The owner has no shift, and so nothing to close.
  await signIn(first.till, owner)
  // Without a shift the tally goes from 200,000 to 220,000, then to 175,000 and to 75,000. `float`
  // is stale meanwhile, until the next opening sets it.
  await first.takeInstalment(20_000)
  await first.spend(45_000)
  await first.drop(100_000)
  await first.logOut()

  await first.till.clock.setSystemTime('2026-07-05T07:00:00+07:00')
  // Nothing is typed here, so the till must offer 75,000 by itself. It must offer the same again
  // after the logout, as no cash has moved in between.
  await first.open(storeHead)
  await first.logOut()
  await first.open(storeHead)
  await first.sell(4)
  await first.refund()
  await first.spend(5000)
  // 75,000 + 40,000 - 10,000 - 5,000 is 100,000, so 25,000 is handed in. The recap further down
  // names this sum.
  await first.close()

  const second = new Drawer(await openShop({ ...shop, storage: { [STORAGE_KEYS.TERMINAL_SLOT]: 'K2' } }))
  await plugInPrinter(second.till)
  await second.till.clock.setSystemTime('2026-07-05T12:00:00+07:00')
  await second.open(cashier, 50_000)
  await second.sell(3)
  // The second till has to send its sales before the first one asks for them with
  // `hearOtherTills`, or the recap could not include them.
  await inPage(second.till, (app) => app.syncToSupabase(true))

  await first.till.keyboard.press('F12')
  await first.countFloat()
  await first.sell(1)
  await inPage(first.till, (app) => app.hearOtherTills())
  await takeSlip()
  // `void` keeps the page call from waiting for the printout, which needs the owner's approval in
  // the next step.
  await inPage(first.till, (app) => void app.printDailyRecapReceipt())
  await approve(first.till, owner)
  const slip = await takeSlip()
  expect(slip).toContain(`ESTIMASI KAS LACI: ${formatRupiah(first.cash)} `)
  // The 25,000 come from the first till's closed shift. The 30,000 are the three pieces sold at
  // the second till, without its float of 50,000.
  expect(slip).toContain('Setoran Shift Ditutup: Rp 25.000 Kas di Kasir Lain: Rp 30.000')
  await second.close()
  await first.close()
})
