import type { GlobalKeys } from '../../../src/globals.js'
import { inPage, TILL, untilLoaded } from '../../journeys/support/till.js'
import { measure } from '../measure.js'

/** Published before the till's tab is drawn. */
declare const pos: GlobalKeys['pos']

/** A till is started once a day, so every start has a new tab. */
export const start = measure(
  { 'start to usable': { under: 1_000 }, 'start to the whole history': {}, 'start holds the page': {} },
  async ({ newTab, shop }) => {
    const tab = await newTab()
    await tab.goto(TILL, { waitUntil: 'commit' })
    const usable = await tab.waitForFunction(
      (products) => document.getElementById('tab-pos') && pos.products.length >= products && performance.now(),
      shop.products,
    )
    await untilLoaded(tab)
    const figures = {
      'start to usable': Number(await usable.jsonValue()),
      ...(await inPage(tab, () => ({
        'start to the whole history': performance.now(),
        'start holds the page': endStartWatch(),
      }))),
    }
    await tab.close()
    return figures
  },
)
