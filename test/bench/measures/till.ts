/*
 * Times what a cashier waits for at the till: a scan handed to the page's code, a scan by real
 * keys, and a search. The cart is filled first where the measure needs it and emptied afterwards,
 * since the measures share one till and count the lines they find. The scan by keys reads the work
 * of the page's thread instead of a clock, so time spent waiting isn't counted.
 */
import { RealKeys } from '../../journeys/support/real_keys.js'
import { inPage } from '../../journeys/support/till.js'
import { type Aim, measure } from '../measure.js'

/**
 * With 10 ms in the small shop, the large one may take 15. Below 4 ms the small figure counts as
 * 4, which allows 6.
 */
const AT_ONCE: Aim = { under: 30, growth: 1.5 }

export const scan = measure(
  { 'a scan is painted, with 50 lines in the cart': AT_ONCE, 'a scan holds the page': { under: 50 } },
  ({ till }) =>
    inPage(till, async ({ pos, posStore, processScannedBarcode }) => {
      for (const product of pos.products.slice(0, 50)) posStore.addItem(product)
      const { painted, held } = await timeWork(() => processScannedBarcode(pos.products.at(-1)?.barcode ?? ''))
      const lines = document.querySelectorAll('.pos-cart-item-row').length
      // Emptied before the check can throw, so a failed scan doesn't leave its lines behind.
      posStore.clearCart()
      if (lines !== 51) throw new Error(`The cart showed ${lines} lines.`)
      return { 'a scan is painted, with 50 lines in the cart': painted, 'a scan holds the page': held }
    }),
)

/** From the first key to the painted line, what the page's thread has worked for it. */
export const scannedKeys = measure(
  { 'a scan by real keys, with 20 lines in the cart': { under: 30 } },
  async ({ till }) => {
    const code = await inPage(till, ({ pos, posStore }) => {
      for (const product of pos.products.slice(0, 20)) posStore.addItem(product)
      return pos.products.at(-1)?.barcode ?? ''
    })
    const session = await till.context().newCDPSession(till)
    // Makes the durations count the thread's processor time instead of the time that passes.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' })
    const workedMs = async () => {
      const { metrics } = await session.send('Performance.getMetrics')
      // The metric is a running total in seconds: a rise of 0.012 is 12 ms.
      return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0)
    }
    const keys = await RealKeys.of(till)
    // Lets the work of filling the cart die down before the first reading.
    await till.waitForTimeout(500)
    const before = await workedMs()
    await keys.scan(code)
    await till.locator('.pos-cart-item-row').nth(20).waitFor()
    await till.evaluate(() => new Promise(requestAnimationFrame))
    const worked = (await workedMs()) - before
    await session.detach()
    await inPage(till, ({ posStore }) => posStore.clearCart())
    return { 'a scan by real keys, with 20 lines in the cart': worked }
  },
)

export const search = measure(
  { 'a search is painted after its pause': AT_ONCE, 'a search holds the page': { under: 50 } },
  ({ till }) =>
    inPage(till, async () => {
      const box = document.querySelector<HTMLInputElement>('#pos-barcode-search')
      if (!box) throw new Error('The till has no search box.')
      const type = (text: string) => Object.assign(box, { value: text }).dispatchEvent(new Event('input'))
      // Every product matches. The clock starts with a timer of the search's own length that is set just before it.
      const { painted, held, took } = await timeWork(async () => {
        // Timers of equal length fire in the order they were set, so this one ends just before the
        // search's own.
        const pause = new Promise((resume) => setTimeout(resume, 180))
        type('barang')
        await pause
      })
      const results = document.querySelectorAll('#pos-live-scroll-container [data-product-id]').length
      type('')
      // All products match, yet the list draws only 40 of them at first, in a shop of 500 as in
      // one of 5,000.
      if (results !== 40) throw new Error(`The search showed ${results} results.`)
      // Takes the pause off again: painted after 205 ms with a pause of 181 gives 24.
      return { 'a search is painted after its pause': painted - took, 'a search holds the page': held }
    }),
)
