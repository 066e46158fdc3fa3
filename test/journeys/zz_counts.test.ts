/*
 * Plays seeded random rounds of stock counts mixed with sales, syncs, reloads and lost
 * connections, and compares the stored stock of one product with a running figure, `shelf`. Sales
 * lower `shelf`, and a random difference moves it before each count. A round picks a dialog, types
 * `shelf` into it, may disturb it, saves, and expects the stored stock to match. `story` records
 * the steps for the failure messages. After the last round the backend and a reopened till must
 * show the same figure.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { act } from './support/counter.js'
import { Dice } from './support/dice.js'
import { inPage, openTill, owner, product, storedStock, test } from './support/fixture.js'
import { RealKeys } from './support/real_keys.js'

/**
 * SEEDS=3 runs just that seed again, and SEEDS=7,9 makes two tests; unset, the four here run.
 */
const SEEDS = process.env.SEEDS?.split(',').map(Number) ?? [1, 2, 3, 4]
const ROUNDS = Number(process.env.ROUNDS ?? 25)
const kopi = product('KOPI', { name: 'Kopi A', barcode: '8991002105423', costPrice: 3500, priceA: 5000, stock: 400 })
const mie = product('MIE', { name: 'Mie C', barcode: '8991002105430', costPrice: 2500, priceA: 3500, stock: 400 })

/**
 * `again` reopens the dialog after Escape. `keeps` says that a typed but unsaved figure must still
 * be in the field then; without it the Escape cases are skipped.
 */
interface Dlg { name: string; open(t: Page): Promise<unknown>; again(t: Page): Promise<unknown>; field: string; save(t: Page): Promise<unknown>; keeps: boolean }
const DIALOGS: Dlg[] = [
  {
    name: 'F6',
    async open(t) {
      await t.keyboard.press('F6')
      await t.locator('#so-product-search').waitFor()
      // The row may still be there from an earlier opening; only when it is missing does a scan
      // add it.
      if (!(await t.locator(`#so-items-list input[data-product-id="${kopi.id}"]`).isVisible())) {
        await t.locator('#so-product-search').click()
        const keys = await RealKeys.of(t)
        await keys.scan(kopi.barcode)
      }
      await t.locator(`#so-items-list input[data-product-id="${kopi.id}"]`).waitFor()
    },
    async again(t) { await t.keyboard.press('F6'); await t.locator(`#so-items-list input[data-product-id="${kopi.id}"]`).waitFor() },
    field: `#so-items-list input[data-product-id="${kopi.id}"]`,
    save: (t) => t.click('#btn-save-vel-so'),
    keeps: true,
  },
  {
    name: 'sheet',
    // `void` keeps the page's promise from being returned, so the wait for the dialog is the
    // locator's.
    async open(t) { await inPage(t, (a) => void (a as any).openStockOpnameModal()); await t.locator('#modal-stock-opname').waitFor() },
    // Needs `this`, so call it as `d.again(t)` and don't pass it around detached.
    async again(t) { await this.open(t) },
    field: `#so-table-body input[data-product-id="${kopi.id}"]`,
    save: (t) => t.click('[data-pos-action="execute-stock-adjustment"]'),
    keeps: false,
  },
  {
    name: 'product',
    async open(t) {
      await inPage(t, ({ openVelModal }) => void openVelModal('vel-modal-products'))
      await t.locator('#vel-modal-products').waitFor()
      if (!(await t.locator('#vel-prod-stock-edit').isVisible())) {
        await t.keyboard.press('Shift')
        await t.click(`[data-pos-action="edit-vel-product"][data-product-id="${kopi.id}"]`)
      }
    },
    async again(t) { await inPage(t, ({ openVelModal }) => void openVelModal('vel-modal-products')) ; if (!(await t.locator('#vel-prod-stock-edit').isVisible())) await this.open(t) },
    field: '#vel-prod-stock-edit',
    save: (t) => t.click('#btn-vel-prod-save'),
    keeps: true,
  },
]

test.for(SEEDS)('counts %i', { timeout: 600_000 }, async (seed, { openShop, backend, errors }) => {
  errors.allow(/Failed to load resource|WebSocket/)
  const till = await openShop({ user: owner, products: [kopi, mie] })
  let keys = await RealKeys.of(till)
  const dice = new Dice(seed)
  const story: string[] = []
  const say = (text: string) => story.push(text)
  // Has to equal the stock that `kopi` starts with.
  let shelf = 400
  let n = 0
  let isOff = false
  // `shelf` drops before the first await, so a caller that starts this sale without awaiting it
  // already has the new figure.
  const bySell = async (qty: number) => { shelf -= qty; say(`sold ${qty}`); await sellNow(till, `TRX-K1-${seed}-${++n}`, qty) }
  // Sells by scanner and keyboard, one scan for each piece. The cash always suffices: callers sell
  // at most 3, which is 15000.
  const uiSell = async (qty: number) => {
    await leave(till)
    for (let i = 0; i < qty; i++) await keys.scan(kopi.barcode, { afterMs: 600 })
    await expect.poll(() => inPage(till, ({ posStore }) => posStore.items[0]?.qty)).toBe(qty)
    await till.keyboard.press('F12')
    await till.locator('#cash-received-input:focus').waitFor()
    await keys.press([...'100000', 'Enter'], () => 150)
    await till.locator('#thermal-receipt-content').waitFor()
    shelf -= qty
    say(`ui sold ${qty}`)
    // The receipt sometimes stays open; both callers run `leave` before they touch a count dialog.
    if (dice.falls(60)) await till.keyboard.press('Escape')
  }
  // Started in the page but not awaited there, so the next steps run while the sync may still be
  // under way.
  const sync = () => { say('sync'); return inPage(till, ({ syncToSupabase }) => void syncToSupabase(true)) }
  const reload = async () => { if (isOff) return; say('reload'); await openTill(till); keys = await RealKeys.of(till) }
  const type = async (d: Dlg, figure: number) => {
    const f = till.locator(d.field)
    await f.click()
    // Without selecting the old figure first, typing 397 could leave 400397 in the field.
    await f.press('Control+A')
    await keys.press([...String(figure)], () => dice.between(80, 300))
    expect(await f.inputValue(), story.join('\n')).toBe(String(figure))
    say(`typed ${figure}`)
    // Tab leaves the field and so fires its change event. The sheet always gets it; the others are
    // also saved with the field still in focus.
    if (d.name === 'sheet' || dice.falls(30)) await keys.press(['Tab'], () => 200)
  }
  for (let round = 0; round < ROUNDS; round++) {
    const d = dice.pick(DIALOGS)
    say(`--- ${round} ${d.name}`)
    if (dice.falls(25)) { const off = dice.falls(50); say(off ? 'OFFLINE' : 'ONLINE'); await till.context().setOffline(off); isOff = off }
    if (dice.falls(30)) await uiSell(dice.between(1, 3))
    const diff = dice.pick([0, -1, -2, -3, 2, 5, -7])
    shelf += diff
    say(`shelf moved ${diff} to ${shelf}`)
    if (dice.falls(30)) await sync()
    await leave(till)
    await d.open(till)
    // This sale falls between opening and counting, so the figure typed below already allows for
    // it.
    if (dice.falls(20) && d.name !== 'sheet') await bySell(dice.between(1, 3))
    // A wrong figure typed first must leave no trace once the right one replaces it.
    if (dice.falls(20)) { await type(d, dice.between(1, 40)) }
    await type(d, shelf)
    const mid = dice.pick(['none', 'none', 'sell', 'sync', 'escape', 'escapeSell', 'reload'])
    say(mid)
    // Sales after the count still come off it. With 400 stored and 397 typed, selling 2 makes
    // `shelf` 395, and saving must store 395, not 397.
    if (mid === 'sell') await bySell(dice.between(1, 3))
    if (mid === 'sync') await sync()
    if (mid === 'reload') { await reload(); await d.open(till); await type(d, shelf) }
    if (d.keeps && mid.startsWith('escape')) {
      await till.keyboard.press('Escape')
      if (mid === 'escapeSell') await uiSell(dice.between(1, 3))
      await leave(till)
      await d.again(till)
      // After a sale in between, the kept figure must have followed it: 397 typed and 2 sold has
      // to read 395.
      expect(await till.locator(d.field).inputValue(), story.join('\n')).toBe(String(shelf))
    }
    await till.keyboard.press('Shift')
    const saveWith = dice.pick(['alone', 'sell', 'sync', 'double', 'twice', 'sellAfter', 'reloadAfter'])
    say(`save ${saveWith}`)
    // The sale is awaited only after the save, so the two overlap.
    if (saveWith === 'sell') { const s = bySell(2); await d.save(till); await s }
    else if (saveWith === 'sync') { void sync(); await d.save(till) }
    else if (saveWith === 'double') { await d.save(till); await till.locator(d.name === 'F6' ? '#btn-save-vel-so' : d.name === 'sheet' ? '[data-pos-action="execute-stock-adjustment"]' : '#btn-vel-prod-save').click({ timeout: 300, force: true }).catch(() => {}) }
    else if (saveWith === 'sellAfter') { await d.save(till); await bySell(1) }
    else await d.save(till)
    say(`toasts at once ${(await till.locator('#toast-container .toast').allInnerTexts()).join(' | ')}`)
    const toasts = async () => (await till.locator('#toast-container .toast').allInnerTexts()).join(' | ')
    const seen = new Set<string>()
    // Each poll also notes new toasts, which could vanish before a failure is reported.
    await expect.poll(async () => { for (const x of await till.locator('#toast-container .toast').allInnerTexts()) if (!seen.has(x)) { seen.add(x); say(`toast ${x}`) } ; return storedStock(till, kopi) }, { timeout: 8000 }).toBe(shelf).catch(async () => {
      throw new Error(`expected ${shelf}, has ${await storedStock(till, kopi)}: ${await toasts()}\n${story.join('\n')}`)
    })
    if (saveWith === 'reloadAfter') await reload()
    if (dice.falls(30)) await sync()
    await till.waitForTimeout(300)
    // Looks again after a pause, since a late sync or reload could overwrite a figure that was
    // right at first.
    expect(await storedStock(till, kopi), `later ${await toasts()}\n${story.join('\n')}`).toBe(shelf)
  }
  // The last round may have ended offline, and the final sync needs the connection.
  await till.context().setOffline(false)
  await inPage(till, async ({ syncToSupabase }) => { await syncToSupabase(true) })
  await expect.poll(async () => (await backend.primary.rows('products')).find(({ id }) => id === kopi.id)?.stock, { timeout: 20000, message: story.join('\n') }).toBe(shelf)
  expect(await storedStock(till, kopi), story.join('\n')).toBe(shelf)
  await openTill(till)
  expect(await storedStock(till, kopi), story.join('\n')).toBe(shelf)
})

/**
 * Presses Escape until no overlay or drawer is visible, six times at most; it doesn't throw if one
 * remains.
 */
async function leave(till: Page) {
  for (let i = 0; i < 6 && (await till.locator('.overlay:visible, #vel-drawer-backdrop:visible').count()) > 0; i++) {
    await till.keyboard.press('Escape')
    await till.waitForTimeout(50)
  }
}

/**
 * Sells through the repository, past the cart and its dialogs, so an open count stays open. The
 * function runs in the browser and can't see this module's variables, hence the argument object. A
 * refused sale comes back as a result, which is thrown here to fail the test.
 */
function sellNow(t: Page, id: string, qty: number) {
  return inPage(t, async ({ transactionRepository, pos }, { id, qty, kopi }) => {
    const r = await transactionRepository.processTransaction({ id, items: [{ productId: kopi.id, name: kopi.name, price: kopi.priceA, qty }], cashier: pos.currentUser?.name, createdAt: new Date().toISOString(), shiftOpenedAt: pos.activeShift?.openedAt } as any)
    if (!r.success) throw new Error(r.error)
  }, { id, qty, kopi })
}
