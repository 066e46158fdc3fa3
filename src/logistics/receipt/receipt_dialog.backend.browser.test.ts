/*
 * Runs the receipt dialog against a synced database to check that goods are counted once when two
 * tills, a stock count or sales come between a delivery, its void and its new entry. A test
 * usually receives through the real form, changes rows directly to play the other till, and then
 * syncs. Where a till has to act on old knowledge, navigator.onLine is mocked as false until the
 * other side's rows are in place.
 */
import { expect, test, vi } from 'vitest'
import { answerConfirm, answerWhich, fill, mountPage, press, toastText } from '../../../test/support/page.js'
import { plugInPrinter } from '../../../test/support/printer.js'
import { kopi, owner, STORE_ID, testShop } from '../../../test/support/shop.js'
import { listedProduct, moveStock, sellPastScreens, syncedShop, syncNow } from '../../../test/support/sync.js'
import { computeStockOpnameFinancialImpact, STORAGE_KEYS } from '../../domain/index.js'
import { StartStages } from '../../store/state/loading/start_stages.js'
import { pos } from '../../store/state/pos.js'
import { syncToSupabase } from '../../sync/cycle/sync_cycle.js'
import { logisticsModalWidget as host } from '../host.js'

/**
 * Leaves the quantity blank, so each receipt brings one piece; the sums in the tests below rest on
 * that.
 */
function receive(invoice: string, supplier = 'CV Maju', cost = kopi.costPrice): Promise<void> {
  press('F7')
  host.selectLogisticsProduct(kopi.id, 'lpb')
  fill('lpb-cost-input', cost)
  fill('lpb-supplier-name', supplier)
  fill('lpb-invoice-no', invoice)
  return host.saveVelLpb()
}

test("a receipt at the second till leaves the first till's of that number alone, and its void too", async () => {
  const { primary } = await syncedShop({
    user: owner,
    shift: { terminalSlot: 'K2' },
    storage: { [STORAGE_KEYS.TERMINAL_SLOT]: 'K2' },
  })
  const first = (number: string) => ({
    ...{ id: `INV-${STORE_ID}-${number}`, store_id: STORE_ID, invoice_no: `INV-${number}`, date: '2026-01-05' },
    ...{ supplier_name: 'PT Lain', note: '[DIBATALKAN] salah' },
  })
  await primary.insert('lpb_records', [first('001'), first('002')])
  mountPage()
  await plugInPrinter()
  await receive('001')
  await expect.poll(async () => (await syncToSupabase(false)).success).toBe(true)

  // Both tills use the number INV-001, so the second till's id carries its slot K2. Without it the
  // two receipts would share one id, and one could overwrite the other.
  const second = { id: `INV-${STORE_ID}-K2-001`, invoice_no: 'INV-001', supplier_name: 'CV Maju', note: '' }
  expect(await primary.rows('lpb_records')).toMatchObject([first('001'), first('002'), second])
  expect(pos.lpbRecords.filter(({ note }) => note === '')).toMatchObject([{ id: second.id }])
  // Nobody answers a question here, so this save has to finish without asking one, although a
  // voided receipt with this number and supplier exists.
  await receive('002', 'PT Lain')
  expect(toastText()).toContain('Faktur LPB #INV-002 (TUNAI) Disimpan')
})

test('a receipt that the other till has voided meanwhile keeps its goods from being taken off twice', async () => {
  const { primary, stocksOf } = await syncedShop({ user: owner })
  mountPage()
  await plugInPrinter()
  await receive('001')
  await expect.poll(async () => (await syncToSupabase(false)).success).toBe(true)
  const before = await stocksOf(kopi)
  const [receipt] = pos.lpbRecords
  // Written straight to the database, so this till still holds the receipt as standing when its
  // user starts the void.
  await primary.sql("update lpb_records set note = '[DIBATALKAN] Oleh Dewi'")

  await Promise.all([host.voidVelLpb(receipt?.id ?? ''), answerConfirm('yes')])
  expect(toastText()).toContain('sudah dibatalkan sebelumnya')
  expect(await stocksOf(kopi)).toEqual(before)
})

// The second value is the note that the other till leaves on the receipt. An empty one stands for
// a void whose stock movement has arrived while the receipt itself does not show it yet.
test.each([
  ['has sent its void', '[DIBATALKAN] Oleh Budi'],
  ['is just sending an earlier one', ''],
])('a receipt voided at two tills without a line loses its goods once, when the other %s', async (_, note) => {
  const { primary, stocksOf, moveElsewhere } = await syncedShop({ user: owner })
  mountPage()
  await plugInPrinter()
  await receive('001')
  await expect.poll(async () => (await syncToSupabase(false)).success).toBe(true)
  const [receipt] = pos.lpbRecords
  const { id = '', totalQty = 0 } = receipt ?? {}
  const [before] = await stocksOf(kopi)

  // Offline, the void below is booked on this device alone, so both tills have taken the goods off
  // before either learns of the other.
  const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await Promise.all([host.voidVelLpb(id), answerConfirm('yes')])
  const movement = {
    type: 'ADJUST',
    product_id: kopi.id,
    qty: -totalQty,
    note: `Pembatalan LPB ${id} (-1 pcs) oleh Budi`,
  }
  await primary.insert('stock_mutations', [{ ...movement, id: `MUT-${STORE_ID}-VOID-1-0` }])
  await primary.sql('update lpb_records set note = $1', [note])
  await moveElsewhere(kopi, -totalQty)
  line.mockRestore()

  // Two cycles, because a deduction that is sent or applied again may show only in the second one.
  for (let cycle = 0; cycle < 2; cycle++) expect(await syncNow()).toMatchObject({ success: true })
  expect(await stocksOf(kopi)).toEqual([Number(before) - totalQty, Number(before) - totalQty])
  expect(pos.lpbRecords).toMatchObject([{ id, synced: true, status: 'VOID' }])
})

test.each([
  ['001', 'CV Maju'],
  ['002', 'PT Lain'],
])(
  'what was entered wrongly and counted since moves nothing when it is voided and entered as %s of %s',
  async (...right) => {
    const { stocksOf } = await syncedShop({ user: owner })
    mountPage()
    await plugInPrinter()
    await receive('001', 'CV Maju', 350)
    // The wrong receipt took the stock from 12 to 13, and this count sets it back to 12. A void
    // that still took off its piece would leave 11, and a new entry that added one would leave 13.
    await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 1, counted: 12, countedAt: new Date().toISOString() })
    const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    await Promise.all([host.voidVelLpb(pos.lpbRecords[0]?.id ?? ''), answerConfirm('yes')])
    expect(listedProduct(kopi)?.stock).toBe(12)
    expect(toastText()).toContain('Stok yang sudah dihitung sejak barang datang tidak berubah.')
    // The count had booked one piece as missing. Once the delivery is void that piece never came,
    // so the loss has to be evened out as well.
    expect(computeStockOpnameFinancialImpact(pos.mutations).netPcs).toBe(0)
    // Run together because the save waits for the answer; awaiting receive alone first would hang.
    await Promise.all([receive(...right), answerWhich('Input ulang faktur INV-001')])
    expect(listedProduct(kopi)?.stock).toBe(12)
    line.mockRestore()
    for (const _ of [1, 2]) await syncNow()
    expect(await stocksOf(kopi)).toEqual([12, 12])
  },
)

// In both rows the stock starts at 1, rises to 2 with the delivery, falls to 0 with the sale of
// two, to -1 with the void, and returns to 0 with the new entry. A count made before the delivery
// must not shield the stock from the void.
test.each([
  ['never counted', []],
  ['counted before', [{ type: 'SO_PLUS', productId: kopi.id, qty: 0, counted: 1 }]],
])('goods %s that were sold before the void of their delivery are sold when it is entered anew', async (_, counts) => {
  const { stocksOf } = await syncedShop({ user: owner, products: [{ ...kopi, stock: 1 }] })
  mountPage()
  await plugInPrinter()
  await moveStock(...counts)
  await syncNow()
  await receive('001', 'CV Maju', 350)
  await sellPastScreens(kopi, 2)
  await syncNow()
  await Promise.all([host.voidVelLpb(pos.lpbRecords[0]?.id ?? ''), answerConfirm('yes')])
  for (const _ of [1, 2]) await syncNow()
  await Promise.all([receive('001'), answerWhich('Input ulang faktur INV-001')])
  for (const _ of [1, 2]) await syncNow()
  expect(await stocksOf(kopi)).toEqual([0, 0])
})

test('a void right after the start waits for the count that is still being read', async () => {
  const [came, counted] = ['2026-01-05T03:00:00.000Z', '2026-01-06T03:00:00.000Z']
  await testShop({
    user: owner,
    lpbRecords: [{ id: 'INV-001', createdAt: came, items: [{ productId: kopi.id, qty: 5 }] }],
    mutations: [{ id: 'MUT-1', type: 'SO_MINUS', productId: kopi.id, qty: -1, createdAt: counted }],
  })
  mountPage()
  // Empties the array in place and keeps its rows, so the till looks as it does before the older
  // movements are read.
  const history = pos.mutations.splice(0)
  pos.loaded = new StartStages()
  pos.loaded.end('documents')
  const voiding = Promise.all([host.voidVelLpb('INV-001'), answerConfirm('yes')])
  // The void first takes the five pieces off, 12 to 7, since no count is known yet. The count, a
  // day later than the delivery, then comes in with the history and the stock has to go back to
  // 12.
  await expect.poll(() => listedProduct(kopi)?.stock).toBe(7)
  pos.mutations.push(...history)
  pos.loaded.end('all')
  await voiding
  expect(listedProduct(kopi)?.stock).toBe(12)
})
