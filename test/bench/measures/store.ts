/*
 * Times the till's writes to its store, and one read, mainly by how long they hold the page rather
 * than by how long they take. The measures work inside the page on records that are already
 * loaded, and prepare their input before the clock starts. They share one till, so the sales and
 * movements they make stay there for the measures that follow.
 */
import { inPage } from '../../journeys/support/till.js'
import { type Aim, measure } from '../measure.js'

/**
 * Both limits have to hold. If the small shop takes 6 ms, the large one may take 12; if it takes
 * 10 ms, the limit of 16 decides before the 20 that growth would allow.
 */
const WITHIN_A_FRAME: Aim = { under: 16, growth: 2 }

export const sale = measure(
  { 'a sale of 20 lines is written': {}, 'a sale holds the page': { under: 25 } },
  ({ till }) =>
    inPage(till, async ({ pos, transactionRepository }) => {
      const items = pos.products
        .slice(0, 20)
        .map(({ id, name, priceA }) => ({ productId: id, name, price: priceA, qty: 1 }))
      const { took, held } = await timeWork(() => transactionRepository.processTransaction({ items }))
      return { 'a sale of 20 lines is written': took, 'a sale holds the page': held }
    }),
)

export const movement = measure({ 'a ledger movement holds the page': WITHIN_A_FRAME }, ({ till }) =>
  inPage(till, async ({ pos, applyStockMutations }) => {
    const request = { type: 'IN_SUPPLIER', productId: pos.products.at(-1)?.id ?? '', qty: 5 }
    // Hands `saved` to the stopwatch, so the writing belongs to the measured work and not just the
    // call that starts it.
    const { held } = await timeWork(() => applyStockMutations(request).saved)
    return { 'a ledger movement holds the page': held }
  }),
)

export const oneRecord = measure({ 'saving one sale holds the page': WITHIN_A_FRAME }, ({ till }) =>
  inPage(till, async ({ pos }) => {
    // A copy with a new time, so the record in the list stays as it is. Without any sales the list
    // to save is empty.
    const transactions = pos.transactions.slice(0, 1).map((sale) => ({ ...sale, updatedAt: new Date().toISOString() }))
    const { held } = await timeWork(() => pos.saveRecords({ transactions }))
    return { 'saving one sale holds the page': held }
  }),
)

export const today = measure({ "the list of today's sales holds the page": WITHIN_A_FRAME }, ({ till }) =>
  inPage(till, async ({ transactionDao, __localDate }) => {
    // The filled history ends with yesterday, so this list is short beside all that the store
    // holds.
    const { held } = await timeWork(() => transactionDao.getByDate(__localDate()))
    return { "the list of today's sales holds the page": held }
  }),
)

export const closing = measure({ 'a closing of 10 sales holds the page': WITHIN_A_FRAME }, ({ till }) =>
  inPage(till, async ({ pos, authStore, transactionRepository, klerkRepository }) => {
    // The filled history is closed already, so ten new sales in the current user's name give the
    // closing something to close. They are made before the clock starts.
    for (const { id, name, priceA } of pos.products.slice(0, 10)) {
      const items = [{ productId: id, name, price: priceA, qty: 1 }]
      await transactionRepository.processTransaction({ items, cashier: pos.currentUser?.name })
    }
    const { held } = await timeWork(() => klerkRepository.submitClosingKlerk(50_000).saved)
    // Opens a shift again after the closing, outside the timing, for the runs and measures that
    // come next.
    authStore.openShift()
    return { 'a closing of 10 sales holds the page': held }
  }),
)

export const wholeLists = measure(
  { 'saveProducts holds the page': {}, 'saveTransactions holds the page': {} },
  ({ till }) =>
    inPage(till, async ({ pos }) => {
      const change = { updatedAt: new Date().toISOString() }
      // Changes the first product and the first sale in place, so both lists hold a record with a
      // new time when they are saved whole.
      for (const record of [pos.products[0], pos.transactions[0]]) Object.assign(record ?? {}, change)
      return {
        'saveProducts holds the page': (await timeWork(() => pos.saveProducts())).held,
        'saveTransactions holds the page': (await timeWork(() => pos.saveTransactions())).held,
      }
    }),
)
