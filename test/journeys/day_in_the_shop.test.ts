/*
 * Plays one day in a new shop, from signing up to closing the shift, and then reads the same day
 * on the owner's page from a second device. The functions below the test are its chapters and
 * depend on their order, because each leaves stock, points, debt or cash that a later one counts
 * on. BOOKS holds the sums that the till and the owner page are both checked against. The second
 * half of the day is sold without a network, so the till has to send it before the owner looks.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { daysAgo } from '../support/owner_records.js'
import { countStock, importGoods, receiveGoods, writeOff } from './support/back_office.js'
import {
  act,
  approve,
  attachMember,
  checkOut,
  chooseFromMenu,
  countDrawer,
  finishSale,
  leaveMenu,
  openShift,
  payCash,
  registerMember,
  scan,
  shown,
  signIn,
  takeBack,
  untilAllIsSent,
} from './support/counter.js'
import { test, untilLoaded } from './support/fixture.js'
import { openOwnerPage, signInAsOwner } from './support/owner.js'
import { signUp } from './support/store_accounts.js'

const sri = { name: 'Bu Sri', nik: '1000', pin: '135790', email: 'sri@warung.example', phone: '085700001111' }
const rina = { name: 'Rina', nik: '1004', pin: '2468' }
const joko = { name: 'Joko', phone: '085711112222' }
const tini = { name: 'Ibu Tini', phone: '085733334444' }

const [rice, oil, noodles] = ['8990000000011', '8990000000028', '8990000000035'] as const

const PRICE_LIST = `Barcode;Nama Produk;Harga Modal (HPP);Harga Jual Eceran
${rice};Beras 5 kg;60.000;70.000
${oil};Minyak 1 L;15.000;18.000
${noodles};Mie Goreng;2.500;3.500`

/** The day's books, worked out by hand. */
const BOOKS = {
  // 10 × 60.000 + 24 × 15.000 + 40 × 2.500
  delivery: 'Rp 1.060.000',
  // 77.000 + 20.000 paid down + 31.770 + 36.000
  cash: 'Rp 164.770',
  qris: 'Rp 36.000',
  // 140.000 + 54.000
  bank: 'Rp 194.000',
  // 88.000 − 20.000 paid down
  credit: 'Rp 68.000',
  // The credit − 30.000
  stillOwed: 'Rp 38.000',
  refund: 'Rp 18.000',
  // The cash + 30.000 − the refund − 12.000 for plastic bags
  drawer: 'Rp 164.770',
  // Cash + QRIS + bank + credit − the refund
  turnover: 'Rp 444.770',
  // 4 rice × 10.000 + 8 oil × 3.000 + 6 noodles × 1.000 − 230 points − bags − 1 oil leaked − 1 packet of noodles missing
  profit: 'Rp 40.270',
  // 6 rice × 60.000 + 15 oil × 15.000 + 33 noodles × 2.500
  shelves: 'Rp 667.500',
}

/** The browsers live through yesterday, so that no midnight falls into the day and no token is too old for it. */
const DAY = daysAgo(1)

test('a day in a new shop, and the same figures at home', { timeout: 480_000 }, async ({
  newDevice,
  backend,
  errors,
}) => {
  // The browser's own line whenever the live channel tries again without a network.
  errors.allow(/^WebSocket connection .*ERR_INTERNET_DISCONNECTED/)
  const till = await newDevice()
  await till.clock.setSystemTime(`${DAY}T07:00:00+07:00`)
  await till.goto('/')

  await signUp(till, backend, { ...sri, storeName: 'Warung Bu Sri' })
  await setUpTheStaff(till)
  await stockTheShelves(till)
  await handOverToRina(till)
  await sellInEveryWay(till)

  // From here to setOffline(false) the till works from what it has itself: two sales, a return, an
  // instalment, an expense and the closing.
  await loseTheNetwork(till)
  await goOnSelling(till)
  await takeBack(till, sri)
  await takeAnInstalment(till)
  await buyPlasticBags(till)
  await closeTheShift(till)
  await till.context().setOffline(false)
  // The owner page reads what has reached the backend, so opening it before everything is sent
  // would show a shorter day.
  await untilAllIsSent(till)

  const home = await newDevice()
  await home.clock.setSystemTime(`${DAY}T20:00:00+07:00`)
  await signInAsOwner(await openOwnerPage(home), sri.pin, sri.phone)
  await readTheBooks(home)
})

async function setUpTheStaff(till: Page): Promise<void> {
  await signIn(till, sri)
  await chooseFromMenu(till, 'Karyawan & Hak Akses')
  // Sri's own record gets her name while it is the only one. The badge counts 2 once Rina is
  // added.
  await act(till, 'edit-vel-staff')
  await till.fill('#vel-staff-name', sri.name)
  await till.click('#btn-vel-staff-save')

  await act(till, 'new-vel-staff-form')
  await till.fill('#vel-staff-name', rina.name)
  await till.fill('#vel-staff-nik', rina.nik)
  await till.fill('#vel-staff-pin', rina.pin)
  // Rina needs this right later: takeAnInstalment asks for no approval, while buyPlasticBags has
  // to call Sri.
  await till.locator('#vel-modal-staff').getByText('Kasbon & Pelunasan Piutang').click()
  await till.click('#btn-vel-staff-save')
  await expectFigures(till, { 'vel-staff-count-badge': '2 Personil' })
  await leaveMenu(till)
  expect(await shown(till, '#header-user-info')).toBe(sri.name)
}

async function stockTheShelves(till: Page): Promise<void> {
  await chooseFromMenu(till, 'Katalog & Stok Fisik')
  await till.click('#btn-open-vel-master-data')
  await act(till, 'open-import-from-master-data')
  await importGoods(till, PRICE_LIST)
  await leaveMenu(till)

  await receiveGoods(till, [rice, 10], [oil, 24], [noodles, 40])
  expect(await shown(till, '#lpb-history-container')).toContain(BOOKS.delivery)
  await till.keyboard.press('Escape')

  // 40 were delivered and 39 are counted, so one packet is missing at its cost of Rp 2.500. The
  // leaked bottle below costs Rp 15.000. Both lower the profit in BOOKS.
  await countStock(till, noodles, 39)
  await writeOff(till, oil, 1)
}

async function handOverToRina(till: Page): Promise<void> {
  await till.click('#btn-open-vel-drawer')
  await till.click('#btn-drawer-logout-kasir')
  await signIn(till, rina)
  // The opening cash is kept apart from the takings: the closing later shows Rp 200.000 beside the
  // drawer's Rp 164.770, and not a sum of both.
  await openShift(till, 200_000)
}

async function sellInEveryWay(till: Page): Promise<void> {
  // 70.000 + 2 × 3.500 = 77.000, which leaves 23.000 of 100.000.
  await scan(till, rice, noodles, noodles)
  expect(await payCash(till, 100_000)).toContain('TOTAL: Rp 77.000 Bayar (CASH): Rp 100.000 Kembali: Rp 23.000')

  // Joko gets 50 points for joining, and one for every Rp 200.
  await registerMember(till, joko.name, joko.phone)
  // 2 × 18.000 = 36.000, and 36.000 / 200 = 180 points. With the 50 for joining, Joko has the 230
  // that he spends in goOnSelling.
  await scan(till, oil, oil)
  await checkOut(till, 'qris')
  expect(await finishSale(till)).toMatch(/Bayar \(QRIS\): Rp 36\.000 .* Saldo Poin: 230 Poin/)

  await scan(till, rice, rice)
  await checkOut(till, 'transfer')
  // Choosing a bank's chip and choosing the transfer tab in the next sale are two ways to pay
  // under one method. Both end up in the same bank figure, 140.000 + 54.000.
  await till.click('.edc-bank-chip[data-bank="BRI"]')
  expect(await finishSale(till)).toContain('Bayar (TRANSFER): Rp 140.000')

  await scan(till, oil, oil, oil)
  await checkOut(till, 'transfer')
  await till.click('#btn-sub-transfer')
  expect(await finishSale(till)).toContain('Bayar (TRANSFER): Rp 54.000')

  // 70.000 + 18.000 = 88.000, of which 20.000 is paid at once. That part counts as cash, and the
  // other 68.000 as credit.
  await scan(till, rice, oil)
  await checkOut(till, 'kasbon')
  await till.fill('#checkout-kasbon-name', tini.name)
  await till.fill('#checkout-kasbon-phone', tini.phone)
  await till.fill('#checkout-kasbon-dp', '20000')
  expect(await finishSale(till)).toContain(`Rp 88.000 DP Tunai (KASBON): Rp 20.000 Sisa Piutang: ${BOOKS.credit}`)
}

/** In a quiet moment: the browser itself would log a request that is cut off. */
async function loseTheNetwork(till: Page): Promise<void> {
  // The service worker has to be in place before the network goes, because goOnSelling reloads the
  // page without one.
  await till.evaluate(async () => void (await navigator.serviceWorker.ready))
  await untilAllIsSent(till)
  await till.context().setOffline(true)
  // The till notices the loss in its own time, so the label is asked until it says so.
  await expect.poll(() => shown(till, '#cloud-status-label')).toMatch(/offline|putus/i)
}

async function goOnSelling(till: Page): Promise<void> {
  await attachMember(till, joko.phone)
  // 18.000 + 4 × 3.500 = 32.000. The 230 points take off Rp 230, which leaves 31.770, and 50.000 −
  // 31.770 = 18.230 in change. The sale earns 31.770 / 200 = 158 points, rounded down.
  await scan(till, oil, noodles, noodles, noodles, noodles)
  await checkOut(till, 'cash')
  await till.getByRole('button', { name: 'Tukar maksimal' }).click()
  await till.fill('#cash-received-input', '50000')
  expect(await finishSale(till)).toContain('Setelah Poin: Rp 31.770 Bayar (CASH+POIN): Rp 50.000 Kembali: Rp 18.230')

  // The reload without a network shows that the till can start from what it has stored, and that
  // the sale after it still counts.
  await till.reload()
  await untilLoaded(till)
  await scan(till, oil, oil)
  expect(await payCash(till, 36_000)).toContain('TOTAL: Rp 36.000 Bayar (CASH): Rp 36.000 Kembali: Rp 0')
}

async function takeAnInstalment(till: Page): Promise<void> {
  await chooseFromMenu(till, 'Kasbon & Piutang')
  await act(till, 'kasbon-open-pay')
  // 68.000 − 30.000 = 38.000 still owed. The money goes into the drawer but isn't turnover, which
  // was counted when the goods were sold.
  await till.fill('#vel-kasbon-pay-amount', '30000')
  await act(till, 'kasbon-submit-pay')
  await expectFigures(till, { 'vel-kasbon-kpi-debt': BOOKS.stillOwed })
  await leaveMenu(till)
}

async function buyPlasticBags(till: Page): Promise<void> {
  await chooseFromMenu(till, 'Pengeluaran Lain-lain')
  // Rina is signed in, so Sri approves twice: once to open the expenses, and once more to save
  // this one.
  await approve(till, sri)
  await till.fill('#vel-expense-amount', '12000')
  await till.fill('#vel-expense-notes', 'Kresek')
  await act(till, 'save-vel-expense')
  await approve(till, sri)
  await till.locator('#expense-history-container .item').waitFor()
  await leaveMenu(till)
}

/** Rina has rounded Joko's change up to Rp 18.500. */
async function closeTheShift(till: Page): Promise<void> {
  // She gave Joko 18.500 instead of 18.230, which is Rp 270 too much, so 164.500 are counted where
  // 164.770 are expected.
  await countDrawer(till, 164_500)
  // The drawer equals the cash sales here because the rest cancels out: 30.000 came in as an
  // instalment, and 18.000 + 12.000 went out for the refund and the bags.
  await expectFigures(till, {
    'klerk-result-sales-val': BOOKS.cash,
    'klerk-result-qris-val': BOOKS.qris,
    'klerk-result-edc-val': BOOKS.bank,
    'klerk-result-kasbon-sales-val': BOOKS.credit,
    'klerk-result-refunds-val': `-${BOOKS.refund}`,
    'klerk-result-target-val': BOOKS.drawer,
    'klerk-result-diff': '-Rp 270 (KURANG)',
  })
  await act(till, 'finish-klerk-session')
  await act(till, 'close-shift-modal-to-standby')

  // The report is opened after the shift has closed, and again needs Sri's approval. Its 7 sales
  // are three in cash, one of them with points, one by QRIS, two by bank and one on credit. The
  // return takes none away.
  await till.keyboard.press('F10')
  await approve(till, sri)
  expect(await shown(till, '#vel-modal-report')).toContain(
    `${BOOKS.turnover} 7 Transaksi Selesai Laba bersih real +${BOOKS.profit}`,
  )
}

async function readTheBooks(home: Page): Promise<void> {
  await home.click('#owner-analytics-details summary')
  // The shelves follow from the whole day. For oil: 24 delivered − 1 leaked − 9 sold + 1 brought
  // back = 15.
  await expectFigures(home, {
    'kpi-omzet': BOOKS.turnover,
    'kpi-profit': BOOKS.profit,
    'kpi-transactions': '7 Struk',
    'kpi-refund-amount': BOOKS.refund,
    'payment-cash-nominal': BOOKS.cash,
    'payment-qris-nominal': BOOKS.qris,
    'payment-transfer-nominal': BOOKS.bank,
    'payment-kasbon-nominal': BOOKS.credit,
    'owner-ring-kasbon-total': BOOKS.stillOwed,
    'owner-ring-asset-cost': BOOKS.shelves,
    'kpi-lpb-value': BOOKS.delivery,
    // Joko's 158 for Rp 31.770, and Ibu Tini's 440 for Rp 88.000.
    'kpi-member-points': '598 Poin',
  })

  await home.click('#owner-desktop-sidebar [data-section-id="section-klerk-history"]')
  const closing = await shown(home, '#klerk-history-tbody')
  expect(closing).toContain('Rina (Shift 1)')
  // The shortfall reads Rp -270 here, while the till writes the same amount as -Rp 270.
  expect(closing).toContain(`Rp 200.000 Tunai komputer: ${BOOKS.drawer} Uang fisik: Rp 164.500 Selisih kas: Rp -270`)
}

function expectFigures(page: Page, byId: Record<string, string>): Promise<void> {
  // The figures are read together and compared as one object, so a failure shows the others beside
  // the wrong one. The whole set is read again until it fits or the time runs out.
  const read = async (id: string) => [id, await shown(page, `#${id}`)]
  return expect.poll(async () => Object.fromEntries(await Promise.all(Object.keys(byId).map(read)))).toEqual(byId)
}
