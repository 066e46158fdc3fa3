/*
 * Plays one shop day through the dialogs, syncs after each step, and compares what the backends
 * hold at the end with the shop's own lists. The steps build on each other: the instalment and the
 * return pay off the debt that the sale made, both voids need the record saved just before, and
 * the closing counts the cash that is left. The same day runs once with the primary reachable and
 * once with its requests lost, so that the mirror has to take the writes until the primary
 * recovers.
 */
import { expect, onTestFinished, test } from 'vitest'
import { answerConfirm, click, fill, isVisible, mountPage, signInAs, toastText } from '../../test/support/page.js'
import { plugInPrinter } from '../../test/support/printer.js'
import { scan } from '../../test/support/selling.js'
import { gula, kopi, mie, reloadShop, storeHead } from '../../test/support/shop.js'
import { syncedShop } from '../../test/support/sync.js'
import { callGlobal } from '../globals.js'
import { logisticsModalWidget as stockroom } from '../logistics/host.js'
import { closeModal } from '../shell/dialogs/overlays.js'
import { isShiftActive } from '../staff/session/active_shift.js'
import { documentFields } from '../store/disk/collections.js'
import { pos } from '../store/state/pos.js'
import { connectionManager } from '../sync/connection/connection_manager.js'
import { syncToSupabase } from '../sync/cycle/sync_cycle.js'
import { syncState } from '../sync/cycle/sync_state.js'
import { getPendingSyncDetails } from '../sync/pending/pending_details.js'
import { listOf } from '../sync/pending/unsent.js'
import { documentTables } from '../sync/push/document_tables.js'

const act = (action: string) => click(`[data-pos-action="${action}"]`)
/**
 * Polls, because a click returns before the save behind it is done.
 */
const until = (read: () => unknown) => expect.poll(read).toBeTruthy()
const open = (dialog: string) => callGlobal('openVelModal', dialog)

async function sendBack(qty: number): Promise<void> {
  click('vel-waste-tab-retur')
  fill('sup-return-supplier-name', 'CV Maju')
  stockroom.selectLogisticsProduct(mie.id, 'sup-return')
  fill('sup-return-qty-input', qty)
  await stockroom.saveVelSupplierReturn()
}

/** Each record is made in its own dialog, and changed there again where it can be. */
const DAY: Record<string, () => Promise<unknown>> = {
  async 'sign-in'() {
    await signInAs(storeHead)
    act('confirm-open-shift')
    await until(isShiftActive)
  },
  async 'sale on credit to a new member'() {
    scan(kopi, kopi, gula)
    click('.kl-pay-btn')
    click('tab-method-kasbon')
    fill('checkout-kasbon-name', 'Joko')
    fill('checkout-kasbon-phone', '085711112222')
    fill('checkout-kasbon-dp', 4000)
    await callGlobal('processPayment')
  },
  async instalment() {
    open('vel-modal-kasbon')
    act('kasbon-open-pay')
    fill('vel-kasbon-pay-amount', 16_000)
    act('kasbon-submit-pay')
    // The down payment of 4000 is the first of the two, so a length of 1 would already hold before
    // this instalment.
    await until(() => pos.kasbonPayments.length === 2)
  },
  async 'return against the debt'() {
    callGlobal('openReturModal')
    click('vel-retur-check-0')
    act('process-vel-retur')
    await until(() => pos.returns.length)
  },
  async 'cash drop'() {
    open('vel-modal-cashdrop')
    fill('vel-cashdrop-amount', 2000)
    act('save-vel-cashdrop')
    await until(() => pos.cashDrops.length)
  },
  async expense() {
    open('vel-modal-expense')
    fill('vel-expense-amount', 500)
    fill('vel-expense-notes', 'Kresek')
    act('save-vel-expense')
    await until(() => pos.expenses.length)
  },
  async 'void of the expense'() {
    open('vel-modal-expense')
    click('expense-tab-btn-history')
    click('[data-expense-id]')
    await answerConfirm('yes')
    // A void keeps the record and changes its status, so the length of the list would tell
    // nothing.
    await until(() => pos.expenses[0]?.status === 'VOID')
  },
  async 'goods receipt'() {
    open('vel-modal-lpb')
    stockroom.selectLogisticsProduct(gula.id, 'lpb')
    fill('lpb-qty-input', 10)
    fill('lpb-cost-input', 12_345)
    await stockroom.saveVelLpb()
  },
  'void of the receipt': () => Promise.all([stockroom.voidVelLpb(pos.lpbRecords[0]?.id ?? ''), answerConfirm('yes')]),
  async 'write-off'() {
    open('vel-modal-waste')
    click('vel-waste-tab-pemusnahan')
    stockroom.selectLogisticsProduct(mie.id, 'waste')
    fill('waste-qty-input', 3)
    await stockroom.saveVelWaste()
  },
  async claim() {
    open('vel-modal-waste')
    await sendBack(5)
  },
  'goods for the claim': () =>
    Promise.all([stockroom.confirmSupplierReplacementReceived(pos.supplierReturns[0]?.id ?? ''), answerConfirm('yes')]),
  async repack() {
    open('vel-modal-repack')
    stockroom.handleLogisticsScannedBarcode(kopi.barcode, 'repack-origin')
    stockroom.handleLogisticsScannedBarcode(mie.barcode, 'repack-target')
    fill('repack-qty-origin', 2)
    fill('repack-qty-target', 8)
    await stockroom.executeRepackProcess()
    expect(toastText()).toContain('Repack Sukses')
  },
  async closing() {
    callGlobal('openKlerkModal')
    // The drawer holds 4000 down and 16,000 from the instalment, less the drop of 2000. The voided
    // expense of 500 takes nothing away, and the return lowers the debt instead of paying out
    // cash.
    fill('klerk-input-nominal', 18_000)
    click('btn-submit-klerk')
    await until(() => isVisible('klerk-result-section'))
  },
}

/** A silent cycle, as after a save: it sends only what says of itself that it is unsent. */
async function syncQuietly(): Promise<void> {
  await connectionManager.resolveActiveEndpoint(true)
  // While another cycle is in flight none is started here; the poll tries again until one of its
  // own reports success.
  await until(async () => !syncState.syncInFlight && (await syncToSupabase()).success)
}

test.for(['primary', 'mirror'])(
  'all that the dialogs write in a day on the %s ends in the primary, and stops being pending',
  { timeout: 180_000 },
  async (endpoint) => {
    const { primary, mirror, stocksOf } = await syncedShop({
      user: null,
      products: [{ ...kopi, unit: 'Bal' }, gula, mie],
    })
    mountPage()
    await plugInPrinter()
    // The connection manager outlives a test, so it is set back even when an expectation fails, or
    // the next case could start on the mirror.
    onTestFinished(() => connectionManager.switchToPrimary())
    if (endpoint === 'mirror') await primary.loseRequests({ path: '/rest/' })
    // Object.values keeps the order in which DAY lists its string keys, and the steps rely on it.
    for (const step of Object.values(DAY)) {
      await step()
      for (const { id } of document.querySelectorAll('#modal-container > :not(.hidden)')) closeModal(id)
      // Syncing between steps sends a record before it is changed again, so a later void,
      // completion or klerk_id has to go out as an update of a row already sent.
      await syncQuietly()
    }
    await primary.recover()
    await syncQuietly()
    await reloadShop()

    expect(getPendingSyncDetails().summaryText).toBe('Semua data tersinkron')
    const klerk_id = pos.klerkHistory[0]?.id
    // After a day on the mirror both backends must hold everything: the recovered primary has to
    // catch up, and the mirror must keep what it took.
    for (const backend of endpoint === 'mirror' ? [primary, mirror] : [primary]) {
      for (const field of documentFields) {
        const ids = (await backend.rows(documentTables[field].table)).map(({ id }) => id)
        // Two empty sets would be equal, so each table must hold a row first.
        expect(ids, field).not.toEqual([])
        expect(new Set(ids), field).toEqual(new Set(listOf(field).map(({ id }) => id)))
      }
      expect(await backend.rows('transactions')).toMatchObject([{ payable_amount: 25_000, klerk_id }])
      // 25,000 less 4000 down, 16,000 from the instalment and 5000 for the returned kopi leaves
      // nothing, hence PAID.
      expect(await backend.rows('kasbon_records')).toMatchObject([{ principal_amount: 25_000, status: 'PAID' }])
      expect(await backend.rows('kasbon_payments')).toContainEqual(
        expect.objectContaining({ amount: 16_000, klerk_id }),
      )
      expect(await backend.rows('cash_drops')).toMatchObject([{ amount: 2000, klerk_id }])
      expect(await backend.rows('expenses')).toMatchObject([{ amount: 500, status: 'VOID' }])
      expect(await backend.rows('supplier_returns')).toMatchObject([{ status: 'COMPLETED' }])
      expect(await backend.rows('klerk_records')).toMatchObject([{ expected_cash: 18_000, status: 'KLOP' }])
      expect(await backend.rows('members')).toMatchObject([{ name: 'Joko', points: pos.members[0]?.points }])
      expect(JSON.stringify(await backend.rows('lpb_records'))).toContain('[DIBATALKAN]')
    }
    // Mie shows the sum: 3 written off, 5 sent back and 5 replaced, 8 gained by the repack, so 5
    // more than at the start.
    expect(await Promise.all([kopi, gula, mie].map(stocksOf))).toEqual([
      [9, 9],
      [0, 0],
      [105, 105],
    ])
  },
)
