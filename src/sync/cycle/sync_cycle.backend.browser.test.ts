/*
 * Runs whole sync cycles in a browser against two test backends, a primary and its mirror, and
 * compares what the rows, the request log and the local storage hold afterwards. Each test first
 * builds its shop: after connectedShop the seeded records still have to be sent, after syncedShop
 * they have arrived. Faults such as lost, refused, delayed or held requests are then set on a
 * backend, and a cycle is started by syncNow, syncToSupabase or the repository. A reloadShop in
 * the middle makes the following checks depend on what was stored, not on what was in memory. The
 * app's objects, such as pos and syncStore, are shared by all tests, so whatever a test switches
 * on them must be set back.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import {
  cashier,
  member,
  mie,
  owner,
  product,
  reloadShop,
  STORE_ID,
  stored,
  testShop,
} from '../../../test/support/shop.js'
import { connectedShop, holdAnswer, sellPastScreens as sell, syncedShop, syncNow } from '../../../test/support/sync.js'
import {
  formatDateIsoLocal,
  normalizeKasbonPaymentRecord,
  normalizeKasbonRecord,
  normalizeLpbRecord,
  normalizeTransactionRecord,
  pinDigest,
  STORAGE_KEYS,
} from '../../domain/index.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { openReturns } from '../../store/closing/open_records.js'
import { documentFields } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { connectionManager } from '../connection/connection_manager.js'
import { offlineSyncEngine } from '../engine.js'
import { sessionGuardService } from '../guard/session_guard.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { getPendingSyncDetails } from '../pending/pending_details.js'

import { pullOtherTerminalTransactions } from '../pull/sales_pull.js'
import { documentTables } from '../push/document_tables.js'
import { restoredDocumentsNote } from '../push/restored_documents.js'
import { syncSingleLpbToCloud } from '../push/single_pushes.js'
import { syncStorePinToCloud } from '../push/store_row.js'
import { timeOf } from '../rows/row_context.js'
import { syncToSupabase, triggerBackgroundSync } from './sync_cycle.js'
import { withoutSync } from './sync_link.js'
import { syncRepository } from './sync_repository.js'
import { syncStore } from './sync_store.js'

/**
 * For faults that hit the whole data interface; SALES narrows a fault to the posts of sales, so
 * that the other tables still answer.
 */
const API = { path: '/rest/' }
const SALES = { method: 'POST', path: '/rest/v1/transactions' } as const
/**
 * Reads the clock at each call, so two calls with the same number may differ by a millisecond.
 * Rows that must share one time take it from a single call.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()
/**
 * One unsent record for each kind in documentFields, with ids such as "transactions-1". A kind
 * that is added there is covered by the tests below without a change here.
 */
const oneOfEachKind = Object.fromEntries(
  documentFields.map((field) => [field, [{ id: `${field}-1`, amount: 5000, synced: false }]]),
)

/**
 * Oldest first, so that ids and times run the same way: sales(120) begins with TRX-K1-1000, made
 * 120 minutes ago, and ends with TRX-K1-1119, made one minute ago.
 */
function sales(count: number) {
  return Array.from({ length: count }, (_, index) => ({
    id: `TRX-K1-${1000 + index}`,
    createdAt: minutesAgo(count - index),
  }))
}

describe('pushes', () => {
  test('every kind of document and the staff fit both backends, and what the mirror took goes to the primary too', async () => {
    const { primary, mirror } = await connectedShop(oneOfEachKind)
    await pos.saveEmployees()
    await primary.loseRequests({ method: 'POST', path: '/rest/v1/transactions' })
    expect(await syncToSupabase()).toMatchObject({ success: true, mode: 'CLOUD_MIRROR', transactions: 1 })
    // The mirror has the sale since the first cycle, so nothing is sent twice; it stays pending
    // all the same, because the primary hasn't got it.
    expect(await syncToSupabase()).toMatchObject({ transactions: 0 })
    expect(hasPendingSyncChanges()).toBe(true)
    await primary.recover()
    // After the reload only the stored marks can tell that the primary still lacks what the mirror
    // took.
    await reloadShop()
    expect(await syncNow()).toMatchObject({ success: true, mode: 'PRIMARY' })

    for (const { table } of Object.values(documentTables)) {
      // An empty pattern fits a row of whatever content, but the lengths must agree, so this asks
      // for exactly one row in the primary's table and one in the mirror's. The table's name
      // labels a failure.
      expect([await primary.rows(table), await mirror.rows(table)], table).toMatchObject([[{}], [{}]])
    }
    // Only the first sale met the mirror in the wrong dialect; no row needed a column dropped.
    const refused = [...(await primary.requests()), ...(await mirror.requests())].filter(({ status }) => status === 400)
    expect(refused).toMatchObject([{ endpoint: 'mirror', path: SALES.path }])
    await reloadShop()
    expect(hasPendingSyncChanges()).toBe(false)
  })

  test('what a full upload began to fill the mirror with brings the primary no old price when that is back', async () => {
    const products = Array.from({ length: 101 }, (_, index) => product(`BARANG-${index}`, { priceA: 5000 }))
    const { primary } = await syncedShop({ products })
    await primary.sql('update products set price = 6000, updated_at = now()')
    await primary.loseRequests(API)
    // Holding the first answer keeps the upload unfinished while the primary comes back and is
    // made the active endpoint again. What the upload sends after the release must still go to the
    // mirror.
    const { held, release } = holdAnswer('POST', 'products')
    const upload = syncToSupabase(false)
    await held
    await primary.recover()
    await connectionManager.resolveActiveEndpoint(true)
    release()
    expect(await upload).toMatchObject({ success: true, mode: 'CLOUD_MIRROR' })
    // A single distinct price means that none of the 101 products fell back from 6000 to the 5000
    // that this till still holds.
    expect(await primary.sql('select distinct price::int from products')).toEqual([{ price: 6000 }])
  })

  test("a new cost brings the primary no old price while the other till's new one can't be read", async () => {
    const { primary } = await syncedShop()
    await primary.sql('update products set price = 6000, updated_at = now()')
    await saveStockDocument(({ upsert }) => {
      upsert({ id: mie.id, costPrice: 2600 })
      // The save starts no sync of its own, so the new cost is still unsent when the cycle below
      // runs.
      return { skipCloudSync: true }
    })
    // One failed read makes the first cycle fail and hold the product back. The second reads the
    // price of 6000 before it sends the cost of 2600, so the row ends with both.
    await primary.refuse({ method: 'GET', path: '/rest/v1/products', query: 'store_id', times: 1 }, 503)
    expect(await syncNow()).toMatchObject({ success: false })
    expect(await syncNow()).toMatchObject({ success: true })
    const rows = await primary.rows('products')
    expect(rows.find(({ id }) => id === mie.id)).toMatchObject({ price: 6000, cost_price: 2600 })
  })

  test('a silent cycle sends the oldest hundred, and one with nothing to send asks nobody', async () => {
    const { primary, posted } = await connectedShop({ transactions: sales(120) })
    // The first post, with the fifty oldest sales, is refused, and the cycle goes on to the next
    // fifty. That makes 50 arrivals, and TRX-K1-1050 the first row on the primary.
    await primary.refuse({ ...SALES, times: 1 }, 400)
    expect(await syncToSupabase()).toMatchObject({ reason: 'SYNC_PARTIAL_ERROR', transactions: 50 })
    expect(syncStore).toMatchObject({ status: 'offline', label: 'Gagal Sync' })
    expect((await primary.rows('transactions'))[0]).toMatchObject({ id: 'TRX-K1-1050' })
    // No further call is made here. The batch was full and some of it arrived, so the cycle counts
    // a backlog and another one follows by itself with the remaining 70 in two posts, which brings
    // the total to four.
    await expect.poll(hasPendingSyncChanges).toBe(false)
    await expect.poll(() => syncStore.status).toBe('online')
    expect(await posted('transactions')).toHaveLength(4)

    // The log is emptied so that the check below sees the requests of the idle cycle alone.
    await primary.handle('DELETE /__test/log')
    expect(await syncToSupabase()).toEqual({ success: true, mode: 'IDLE_ZERO_QUERY' })
    expect(await primary.requests()).toEqual([])
  })

  test.each([
    ['refused', `check_violation using message = 'no'`],
    ['left out', undefined],
  ])('a row that is %s for good stays pending and holds no other back', async (_, refusal) => {
    const { primary } = await connectedShop({ transactions: sales(9) })
    // An exception in a row trigger undoes the whole insert, so the other eight only arrive if
    // they are sent apart from the bad row. Returning null instead skips the row without an error,
    // and the till has to notice from the answer that it is missing.
    await primary.sql(`create function judge() returns trigger language plpgsql as $$ begin
      if new.id <> 'TRX-K1-1003' then return new; end if;
      ${refusal ? `raise ${refusal};` : ''}
      return null; end $$`)
    await primary.sql('create trigger judge before insert on transactions for each row execute function judge()')
    expect(await syncNow()).toMatchObject({ success: false, transactions: 8 })
    await reloadShop()
    // Even an upload of everything, after a reload, changes nothing: eight rows there, one sale
    // pending, and all nine still kept on the device.
    await syncToSupabase(false)
    expect(await primary.rows('transactions')).toHaveLength(8)
    expect(getPendingSyncDetails()).toMatchObject({ summaryText: '1 Transaksi Kasir', items: [{ id: 'TRX-K1-1003' }] })
    expect(await stored('transactions')).toHaveLength(9)
  })

  test('what something else has answered in the place of the backend goes again', async () => {
    const { primary, mirror } = await syncedShop()
    const sale = await sell(mie, 1)
    // Both answers carry a success status but name no row that was stored, as when a login page of
    // some network replies. The status alone mustn't mark the sale as sent, on either endpoint.
    await primary.refuse(API, 200, {})
    await mirror.refuse(API, 200, [])
    expect(await syncNow()).toMatchObject({ success: false, transactions: 0 })
    await Promise.all([primary.recover(), mirror.recover()])
    expect(await syncNow()).toMatchObject({ success: true, transactions: 1 })
    expect(await primary.rows('transactions')).toMatchObject([{ id: sale }])
  })

  test('a receipt that is voided while it is on its way ends as voided', async () => {
    const { primary, posted } = await syncedShop()
    const receipt = normalizeLpbRecord({ id: 'INV-1', supplierName: 'PT X' }, STORE_ID)
    await pos.saveRecords({ lpbRecords: [receipt] })
    // Only the first post is slow, which leaves a second in which the void is saved and pushed on
    // its own while the older version is still under way.
    await primary.delay({ method: 'POST', path: '/rest/v1/lpb_records', times: 1 }, 1_000)
    const cycle = syncNow()
    await expect.poll(() => posted('lpb_records')).toHaveLength(1)
    const voided = { ...receipt, note: '[DIBATALKAN] salah' }
    await pos.saveRecords({ lpbRecords: [voided] })
    // The cycle and the single push run side by side; whichever ends last, the row must carry the
    // note of the void.
    await Promise.all([cycle, syncSingleLpbToCloud(voided)])
    expect(await primary.rows('lpb_records')).toMatchObject([{ note: voided.note }])
  })

  test('a sale that a closing stamps while it is on its way goes again', async () => {
    const { primary } = await syncedShop()
    await sell(mie, 1)
    const { held, release } = holdAnswer('POST', 'transactions')
    const cycle = syncNow()
    await held
    // Waiting for `saved` has the stamped sale stored before the old answer is let through. That
    // answer belongs to the sale without its stamp, so it mustn't mark the newer version as sent.
    await klerkRepository.submitClosingKlerk(103_500).saved
    release()
    await cycle
    await syncNow()
    await expect.poll(() => primary.rows('transactions')).toMatchObject([{ klerk_id: pos.klerkHistory[0]?.id }])
  })

  test('an older backend gets what it has room for', async () => {
    const { primary } = await connectedShop({ ...oneOfEachKind, members: [member] })
    await primary.sql('drop table expenses, cash_drops, repack_logs')
    await primary.sql('alter table transactions drop column member_points, drop column member_phone')
    await primary.sql('alter table employees drop column can_kasbon')
    expect(await syncToSupabase(false)).toMatchObject({ success: true, transactions: 1 })
    // Without tables of their own, the cash drop and the expense travel as stock movements with a
    // type that tells them apart. ADJUST is the movement that was seeded as one.
    expect((await primary.rows('stock_mutations')).map(({ type }) => type)).toEqual([
      'CASH_DROP',
      'OPEX_EXPENSE',
      'ADJUST',
    ])
    // A repack log has no such substitute, so it stays pending, and the cycle still counts as a
    // success.
    expect(getPendingSyncDetails().summaryText).toBe('1 Log Repack')
  })

  test("a PIN goes when it was changed here, so an old one doesn't come back; a digest never goes", async () => {
    const { primary } = await syncedShop()
    const pins = async () => (await primary.sql('select pin from employees order by nik')).map(({ pin }) => pin)
    await primary.sql(`update employees set pin = '9999' where nik = '1002'`)
    // The cashier's new PIN is sent without its spaces. The owner's is a digest here, so the
    // primary keeps the readable one it has, and the third PIN, changed on the primary alone,
    // isn't overwritten by this till's older copy.
    await pos.saveRecords({
      employees: [
        { ...cashier, pin: ' 4321 ' },
        { ...owner, pin: pinDigest('13579') },
      ],
    })
    await syncToSupabase(false)
    expect(await pins()).toEqual([owner.pin, '4321', '9999'])
  })

  test("the store's row keeps its number, and waits with the owner's new PIN until the primary has them", async () => {
    const { primary } = await syncedShop()
    const [before] = await primary.rows('store_licenses')
    // The phone is emptied on purpose: the name must change on the primary while the number that
    // is stored there stays.
    Object.assign(pos.settings, { storeName: 'Toko Baru', storePhone: '' })
    await pos.saveSettings()
    await primary.loseRequests(API)
    expect(await syncNow()).toMatchObject({ success: true, mode: 'CLOUD_MIRROR' })
    expect(getPendingSyncDetails().summaryText).toBe('Pembaruan lokal: Pengaturan Toko')
    localStorage.setItem(STORAGE_KEYS.STORE_PIN_UNSENT, 'true')
    // True because the mirror took the PIN. The mark in the local storage stays nevertheless, and
    // only goes once a cycle has reached the primary.
    expect(await syncStorePinToCloud(null, null, owner.pin)).toBe(true)
    expect(STORAGE_KEYS.STORE_PIN_UNSENT in localStorage).toBe(true)
    await primary.recover()
    await syncNow()
    expect(STORAGE_KEYS.STORE_PIN_UNSENT in localStorage).toBe(false)
    expect(await primary.rows('store_licenses')).toMatchObject([
      { store_name: 'Toko Baru', whatsapp: before?.whatsapp, edc_settings: null },
    ])
    expect(hasPendingSyncChanges()).toBe(false)
    // A blank PIN is turned down, while a real one is accepted with the primary back.
    expect([await syncStorePinToCloud(null, null, ' '), await syncStorePinToCloud(null, null, '135790')]).toEqual([
      false,
      true,
    ])
  })

  test('a cleared built-in catalogue is withdrawn on the primary', async () => {
    const { primary } = await syncedShop()
    // The old date and the FMCG part of the id make this a row of the built-in catalogue, which
    // this till doesn't hold itself.
    await primary.insert('products', [{ id: `PRD-${STORE_ID}-FMCG-1`, name: 'Bawaan', updated_at: '2020-01-01' }])
    localStorage.setItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY, 'true')
    await syncToSupabase()
    const goods = (await primary.rows('products')).filter(({ name }) => name)
    // Withdrawn means inactive, not deleted: the row is still there beside the shop's own three
    // goods, which stay active. The mark is then gone, so the sweep isn't repeated.
    expect(goods.map(({ is_active }) => is_active)).toEqual([false, true, true, true])
    expect(localStorage.getItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY)).toBeNull()
  })
})

describe('pulls', () => {
  test("the other till's sales arrive however many they are, and never go back", async () => {
    const { primary, posted } = await syncedShop({ transactions: sales(1) })
    // One time for all 320 sales, so a pull that went from page to page by time alone would lose
    // or repeat some of them.
    const created_at = minutesAgo(1)
    const theirs = Array.from({ length: 320 }, (_, index) => ({
      id: `TRX-K2-${index}`,
      created_at,
      date: created_at.slice(0, 10),
    }))
    await primary.insert('transactions', [...theirs, { id: 'TRX-OWN', terminal_id: 'k1', created_at }])
    // 320 and not 321: TRX-OWN belongs to this till, although its terminal is written in small
    // letters. The second pull finds nothing new.
    expect([await pullOtherTerminalTransactions(), await pullOtherTerminalTransactions()]).toEqual([320, 0])
    // The rows were inserted without a terminal, so K2 can only have come from the id.
    expect(pos.transactions.find(({ id }) => id === 'TRX-K2-7')).toMatchObject({
      terminalId: 'K2',
      klerkId: 'OTHER-TERMINAL',
      synced: true,
    })
    // An upload of everything still sends this till's one sale alone; what was pulled isn't sent
    // back.
    await syncToSupabase(false)
    expect(await posted('transactions')).toMatchObject([[{ id: 'TRX-K1-1000' }]])
  })

  test.each([
    ['a till that was off for six days', [6, 5, 4, 3, 2, 1, 0]],
    ['one that was always on, from one that was offline', [25]],
    ['one with a long history, from one that lay in a drawer for months', [300, 40, 1]],
  ])('every sale of the other till reaches %s', async (_, ages) => {
    // The extra minute keeps a sale of age 0 in the past.
    const daysAgo = (days: number) => minutesAgo(days * 1440 + 1)
    // A sale from a year ago gives this till a long history of its own, so the pull can't pass for
    // that of a new device, which has nothing yet.
    const old = { id: 'TRX-K1-OLD', createdAt: daysAgo(365) }
    const { primary } = await syncedShop({ transactions: [...sales(1), old] })
    const theirs = ages.map((age) => ({
      id: `TRX-K2-${age}`,
      terminal_id: 'K2',
      created_at: daysAgo(age),
      date: daysAgo(age).slice(0, 10),
    }))
    await primary.insert('transactions', theirs)
    await syncNow()
    await reloadShop()
    // The till's own sales are in the list too, hence arrayContaining. The reload before it shows
    // that the pulled ones were stored.
    expect(pos.transactions.map(({ id }) => id)).toEqual(expect.arrayContaining(theirs.map(({ id }) => id)))
  })

  test("the other till's refunds are known here, once and without touching this drawer", async () => {
    const { primary, posted } = await syncedShop()
    const refund = { id: 'RET-TOKO-K2-1', original_trx_id: 'TRX-K2-1', total_refund: 9000, created_at: minutesAgo(5) }
    // The two rows differ only in the terminal within the id. The one with K1 bears this till's
    // own slot and isn't taken in as another's.
    await primary.insert('returns', [refund, { ...refund, id: 'RET-TOKO-K1-1' }])
    // A silent cycle and a full one both pull, and the refund must still be there only once.
    for (const isSilent of [true, false]) await syncToSupabase(isSilent, true)
    await reloadShop()
    expect(pos.returns).toMatchObject([{ id: refund.id, originalTrxId: 'TRX-K2-1', totalRefund: 9000, synced: true }])
    expect(openReturns(pos.returns, { activeUser: null, terminalSlot: 'K1' })).toEqual([])
    expect(await posted('returns')).toEqual([])
  })

  test('a debt arrives before its down payment, which is nothing without it', async () => {
    const { primary } = await syncedShop()
    // With the foreign key the primary refuses a payment whose debt it doesn't know. Without it,
    // the wrong order would go unnoticed, as both rows would be there in the end.
    await primary.sql('alter table kasbon_payments add foreign key (kasbon_id) references kasbon_records')
    await pos.saveRecords({
      kasbonRecords: [normalizeKasbonRecord({ id: 'KBN-1', principalAmount: 9000 }, STORE_ID)],
      kasbonPayments: [normalizeKasbonPaymentRecord({ id: 'KBP-1', kasbonId: 'KBN-1', amount: 4000 }, STORE_ID)],
    })
    expect(await syncNow()).toMatchObject({ success: true })
    expect(await primary.rows('kasbon_payments')).toMatchObject([{ amount: 4000 }])
  })

  test('a debt that was voided elsewhere meanwhile is no open one again', async () => {
    const debt = { id: 'KBN-1', principalAmount: 9000 }
    const { primary } = await syncedShop({ kasbonRecords: [debt] })
    // The edit is nine minutes old and still unsent, the void on the primary is newer. The cycle
    // pulls debts before it sends unsent ones, so the void is known here before the old status
    // could overwrite it.
    const edited = { ...debt, status: 'PARTIAL', updatedAt: minutesAgo(9), synced: false }
    await pos.saveRecords({ kasbonRecords: [normalizeKasbonRecord(edited, STORE_ID)] })
    await primary.sql(`update kasbon_records set status = 'VOID', updated_at = now()`)
    await syncNow()
    expect([pos.kasbonRecords, await primary.rows('kasbon_records')]).toMatchObject([
      [{ status: 'VOID' }],
      [{ status: 'VOID' }],
    ])
  })

  test('a debt that comes back from the mirror still goes to the primary, and then nothing is pending', async () => {
    const { primary } = await syncedShop()
    await primary.loseRequests(API)
    await pos.saveRecords({ kasbonRecords: [normalizeKasbonRecord({ id: 'KBN-1', principalAmount: 9000 }, STORE_ID)] })
    await syncNow()
    // The debt is still unsent, so this cycle reads the debts first and gets its own back from the
    // mirror. That copy mustn't pass for proof that the primary has it.
    await syncNow()
    await primary.recover()
    await syncToSupabase(false)
    expect(await primary.rows('kasbon_records')).toMatchObject([{ principal_amount: 9000 }])
    await syncToSupabase(false)
    expect(hasPendingSyncChanges()).toBe(false)
  })

  test.each([
    ['in part', 'offset=1000'],
    ['not at all', 'select=created_at'],
  ])("a debt whose payments came %s doesn't show as open", async (_, query) => {
    const { primary } = await connectedShop()
    // The ids are padded with zeros so that their order as text is that of their numbers: the
    // payment for KBN-1100 comes last, beyond the first thousand, and is lost when the page at
    // offset 1000 is refused.
    await primary.sql(
      `insert into kasbon_payments(id, store_id, kasbon_id, amount, created_at)
      select 'PAY-K2-' || lpad(n::text, 4, '0'), $1, 'KBN-' || n, 10, now() - interval '9 days' from generate_series(1, 1100) n`,
      [STORE_ID],
    )
    // Of this debt of 20, a payment of 10 is known to the backend. Shown without that payment it
    // would ask the customer for the full 20, so it is held back until the payments have come
    // whole.
    const debt = { id: 'KBN-1100', principal_amount: 20, status: 'PARTIAL', created_at: minutesAgo(14_400) }
    await primary.insert('kasbon_records', [debt])
    await primary.refuse({ path: '/rest/v1/kasbon_payments', query }, 400)
    await syncNow()
    expect(pos.kasbonRecords).toEqual([])
    await primary.recover()
    await syncNow()
    expect([pos.kasbonPayments.length, pos.kasbonRecords.length]).toEqual([1100, 1])
  })

  test('a debt that two tills were paid by halves ends as paid', async () => {
    const half = { kasbonId: 'KBN-1', amount: 10_000 }
    const { primary } = await syncedShop({
      kasbonRecords: [{ id: 'KBN-1', principalAmount: 20_000, status: 'PARTIAL' }],
      kasbonPayments: [{ id: 'PAY-1', ...half }],
    })
    expect(await primary.rows('kasbon_records')).toMatchObject([{ status: 'PARTIAL' }])
    // The other till's payment arrives while the debt's row still says PARTIAL. Only the sum
    // tells: 10,000 from here and 10,000 from there make the 20,000, and the same cycle has to
    // send the new status on.
    await primary.insert('kasbon_payments', [{ id: 'PAY-2', kasbon_id: 'KBN-1', amount: 10_000 }])
    await syncNow()
    expect(await primary.rows('kasbon_records')).toMatchObject([{ status: 'PAID' }])
    expect([await stored('kasbonRecords'), hasPendingSyncChanges()]).toMatchObject([[{ status: 'PAID' }], false])
  })

  test("a void reaches its own receipt, and no other supplier's of that number", async () => {
    const receipt = (id: string, supplierName: string) => ({ id, supplierName, invoiceNo: '001', date: '2026-01-05' })
    const { primary } = await syncedShop({ lpbRecords: [receipt('INV-X', 'PT X'), receipt('INV-Y', 'PT Y')] })
    // The voided row still claims a value of 1, yet the till must end with 0. INV-Y shares number
    // and date but not the supplier, and INV-Z shares all three but has its own id, so neither may
    // take the void.
    await primary.sql(`update lpb_records set note = '[DIBATALKAN] salah', total_value = 1 where id = 'INV-X'`)
    await primary.insert('lpb_records', [{ id: 'INV-Z', supplier_name: 'PT X', invoice_no: '001', date: '2026-01-05' }])
    await syncToSupabase(false)
    expect(await stored('lpbRecords')).toMatchObject([
      { note: '[DIBATALKAN] salah', totalValue: 0 },
      { note: '' },
      { id: 'INV-Z' },
    ])
  })

  test("points that the other till earned offline aren't undone by an edit of another member here", async () => {
    const joko = { ...member, id: 'MBR-JOKO', phone: '085711112222' }
    const { primary } = await syncedShop({ members: [member, joko] })
    // The points are dated an hour back, before this shop's own first sync, so a question for
    // later edits alone wouldn't reveal them. This till's copy of Joko is out of date and mustn't
    // be sent along with the edited member.
    await primary.sql(`update members set points = 77, updated_at = now() - interval '1 hour' where id = $1`, [joko.id])
    await pos.saveRecords({ members: [{ ...member, points: 5, updatedAt: new Date().toISOString() }] })
    await syncToSupabase()
    const points = Object.fromEntries((await primary.rows('members')).map(({ id, points }) => [id, points]))
    expect(points).toEqual({ [joko.id]: 77, [member.id]: 5 })
  })

  test('a fresh device gets goods, members and staff, and the signed-in cashier her new rights', async () => {
    const { primary } = await connectedShop({ members: [member] })
    // Takes the place of the first shop on the device, with no goods and just the cashier, while
    // the backend keeps what that shop has sent.
    await testShop({ products: [], employees: [cashier] })
    await primary.sql(`update employees set can_void = true, updated_at = now() where nik = '1001'`)
    await syncNow()
    await reloadShop()
    expect([pos.products.length, pos.members.length, pos.employees.length]).toEqual([3, 1, 3])
    expect(pos.currentUser).toMatchObject({ pin: cashier.pin, canVoid: true, canVoidRetur: true })
    // What was just pulled mustn't count as changes made here, or a new device would send
    // everything back.
    expect(hasPendingSyncChanges()).toBe(false)
  })

  test('an answer that comes after the device has changed hands is not stored', async () => {
    await connectedShop()
    await testShop({ products: [] })
    // Kept before the spy is set, since the replacement would otherwise call itself.
    const send = globalThis.fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
      const answer = await send(...request)
      // The pattern picks out the read of the whole catalogue. Running withoutSync, even with
      // nothing to do, ends the link of the cycle under way at the moment when the answer is in
      // but not yet stored.
      if (/\/products\?.*select=\*.*id\.asc/.test(decodeURIComponent(answer.url))) await withoutSync(async () => {})
      return answer
    })
    expect(await syncNow()).toMatchObject({ success: false })
    expect(await stored('products')).toEqual([])
  })
})

describe('the cycle', () => {
  test('a new sale waits neither for the catalogue nor for what a restore has brought', async () => {
    const { primary } = await syncedShop({ transactions: sales(1) })
    // Made in the same millisecond, the sale would count as restored.
    await pos.saveRecords({ settings: [{ ...restoredDocumentsNote(STORE_ID), value: minutesAgo(1) }] })
    const first = await sell(mie, 1)
    // The receipts are read in the catalogue's step. With that answer held, the cycle stands still
    // after the news have gone, and the first sale must already be on the primary.
    const catalogue = holdAnswer('GET', 'lpb_records')
    const cycle = syncToSupabase(false)
    await catalogue.held
    expect((await primary.rows('transactions')).map(({ id }) => id)).toContain(first)
    const second = await sell(mie, 1)
    // Asked for while the cycle is stuck: the second sale has to arrive before the release below,
    // so it can't be waiting for that cycle to end.
    triggerBackgroundSync(0)
    await expect.poll(async () => (await primary.rows('transactions')).map(({ id }) => id)).toContain(second)
    catalogue.release()
    expect(await cycle).toMatchObject({ success: true })
  })

  test('a new sale goes between two portions of what a restore has left to send', async () => {
    const { primary, posted } = await syncedShop()
    // Almost seven days old and more than one post can hold, so that several portions are still to
    // go when the new sale is made.
    const old = sales(220).map((sale) => ({ ...sale, createdAt: minutesAgo(9_999), synced: false }))
    await pos.saveRecords({ transactions: old.map((sale) => normalizeTransactionRecord(sale, STORE_ID)) })
    await primary.delay(SALES, 300)
    const cycle = syncToSupabase(false)
    await expect.poll(() => posted('transactions')).toHaveLength(1)
    const id = await sell(mie, 1)
    triggerBackgroundSync(0)
    await cycle
    // The second post, and not the last: the new sale joins the very next portion instead of
    // queueing behind the old ones.
    expect((await posted('transactions'))[1]).toContainEqual(expect.objectContaining({ id }))
  })

  test('what a restore has brought while the news are being sent is compared before it goes', async () => {
    const { primary, posted } = await syncedShop()
    // Sixty sales need two posts of at most fifty, so ten are still on the device when the note of
    // the restore is saved.
    const made = sales(60).map((sale) => normalizeTransactionRecord({ ...sale, synced: false }, STORE_ID))
    await pos.saveRecords({ transactions: made })
    await primary.delay({ ...SALES, times: 1 }, 1_000)
    const cycle = syncToSupabase()
    await expect.poll(() => posted('transactions')).toHaveLength(1)
    await pos.saveRecords({ settings: [restoredDocumentsNote(STORE_ID)] })
    await cycle
    const asked = (await primary.requests()).filter(({ path }) => path === SALES.path)
    // From then on the ten count as restored, so the till reads the rows on the primary, the GET,
    // before it posts them.
    expect(asked.map(({ method }) => method)).toEqual(['POST', 'GET', 'POST'])
  })

  test('calls during a cycle become one more, with all that they asked for', async () => {
    const { primary, posted } = await syncedShop()
    const first = syncToSupabase(true, true)
    // The three are answered at once without a cycle of their own. The repository names the cause
    // in `error`, the function in `reason`.
    const others = await Promise.all([syncToSupabase(), syncToSupabase(false), syncRepository.sync({ silent: true })])
    expect(others).toMatchObject([
      { reason: 'ALREADY_SYNCING' },
      { reason: 'ALREADY_SYNCING' },
      { error: 'ALREADY_SYNCING' },
    ])
    await first
    // No employee was edited, so this post can only come from the full upload that one of the
    // three calls asked for.
    await expect.poll(() => posted('employees')).toHaveLength(1)
    await expect.poll(() => syncStore.status).toBe('online')
    // One request for each cycle: the three calls were joined into a single further one.
    expect((await primary.requests()).filter(({ path }) => path === '/rest/v1/members')).toHaveLength(2)
  })

  test('the engine reports each way that a cycle can end', async () => {
    const { primary } = await connectedShop({ transactions: sales(2) })
    const offline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    const reports = [await offlineSyncEngine.triggerBackgroundSync()]
    offline.mockRestore()
    await primary.refuse({ ...SALES, times: 1 }, 400)
    // The arguments are awaited from left to right, so the background sync uses up the only
    // refusal and the manual one then sends both sales.
    reports.push(await offlineSyncEngine.triggerBackgroundSync(), await offlineSyncEngine.triggerManualSync())
    expect(reports).toMatchObject([
      { status: 'OFFLINE', success: false, pendingCount: 2 },
      { status: 'ERROR', success: false, errorMessage: 'SYNC_PARTIAL_ERROR' },
      { status: 'SUCCESS', success: true, syncedCount: 2 },
    ])
  })

  test('a tab behind the duplicate-tab lock leaves the sync to the till', async () => {
    const { primary } = await syncedShop()
    // The guard is shared by the whole page, so it is set back before the check, where a failure
    // would otherwise leave the later tests without a sync.
    sessionGuardService.isSteppedDown = true
    const result = await syncToSupabase(false)
    sessionGuardService.isSteppedDown = false
    expect([result.success, await primary.requests()]).toEqual([false, []])
  })

  test('a cycle that hangs loses its lock after 15 seconds', async () => {
    await syncedShop()
    const stuck = syncToSupabase(true, true)
    // Sixteen seconds is just past the limit. The clock is put back before either cycle is
    // awaited, so only the start of the second sees the later time.
    const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 16_000)
    const next = syncToSupabase(true, true)
    later.mockRestore()
    // Losing the lock doesn't break the first cycle off: once its answers come, it ends well too.
    expect(await Promise.all([stuck, next])).toMatchObject([{ success: true }, { success: true }])
  })

  test('only the first sign-in of a day reads the whole catalogue, and the others what has changed', async () => {
    const { primary, moveElsewhere, stocksOf } = await syncedShop()
    const receipt = { id: 'INV-K2', store_id: STORE_ID, supplier_name: 'PT X', created_at: minutesAgo(1) }
    // Counts reads with all columns, which tell the whole catalogue from a narrower question, and
    // empties the log, so each call covers only what ran since the last.
    const catalogReads = async () => {
      const queries = (await primary.requests()).flatMap(({ path, query }) =>
        path === '/rest/v1/products' ? query : [],
      )
      await primary.handle('DELETE /__test/log')
      return queries.filter((query) => String(query).includes('select=*')).length
    }
    await moveElsewhere(mie, -3)
    await primary.insert('lpb_records', [receipt])
    await syncRepository.sync({ reason: 'MORNING_SYNC' })
    // The other till's three pieces bring the stock from 100 to 97 by way of the reconciliation,
    // and the receipt comes on its own, both without a read of the catalogue.
    expect(await stocksOf(mie)).toEqual([97, 97])
    expect(pos.lpbRecords).toMatchObject([{ id: receipt.id }])
    expect(await catalogReads()).toBe(0)

    await syncRepository.triggerManualSync()
    expect(await catalogReads()).toBe(1)
    // The key holds the day of the last whole read. With another day in it, the next routine cycle
    // reads everything once more, while the manual one above did so on the same day.
    localStorage.setItem(STORAGE_KEYS.CATALOG_BOOTSTRAPPED_PREFIX + STORE_ID, '2026-01-31')
    await syncRepository.sync({ reason: 'MORNING_SYNC' })
    expect(await catalogReads()).toBe(1)
  })

  test("a clock that is a day off is told of once, since the owner's today lacks its sales", async () => {
    await syncedShop()
    const notices = () => document.querySelectorAll('#storage-clock-notice').length
    expect(notices()).toBe(0)
    // Exactly one day back. Only Date is faked, so the timers go on and the requests can still
    // finish.
    vi.useFakeTimers({ now: Date.now() - 86_400_000, toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    await syncNow()
    expect(notices()).toBe(1)
    // Removed by hand, so that a second notice couldn't hide behind the first.
    document.querySelector('#storage-clock-notice')?.remove()
    await syncNow()
    expect(notices()).toBe(0)
  })

  test('the owner finds a closing on its true day, whatever the clock of the till said', async () => {
    const { primary } = await syncedShop({ user: cashier })
    const days = async () =>
      (await primary.rows('klerk_records')).map(({ date, created_at }) => [date, timeOf(created_at)])
    // Taken before the clock is changed, so it is the true day that the closing must bear.
    const today = formatDateIsoLocal()
    vi.useFakeTimers({ now: Date.now() - 365 * 86_400_000, toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    // The till meets the backend once with its clock a year behind, before the sale and the
    // closing are made.
    await syncNow()
    await sell(mie, 2)
    expect(await klerkRepository.saveClosing(0)).toMatchObject({ success: true })
    await syncNow()
    const sent = await days()
    expect(sent).toEqual([[today, expect.any(Number)]])
    // The till goes on by its own clock.
    expect(klerkRepository.getReconciliationState()).toMatchObject({ isAlreadyClosed: true })

    // With the clock right again, sending the closing anew must move neither its day nor its time.
    vi.useRealTimers()
    await syncRepository.triggerManualSync()
    expect(await days()).toEqual(sent)
  })

  test('a lost session is told apart, and only an announced cycle speaks of it', async () => {
    const { primary } = await connectedShop({ transactions: sales(1) })
    // The page offers both as globals; the stubs record whether and how they are called.
    const [showToast, openGuard] = [vi.fn(), vi.fn()]
    vi.stubGlobal('showToast', showToast).stubGlobal('openStoreSyncGuardModal', openGuard)
    await primary.refuse(SALES, 401)
    expect(await syncRepository.sync()).toMatchObject({ error: 'SYNC_AUTH_EXPIRED' })
    // The plain sync has failed by now and changed the label, but the empty list shows that it
    // raised no toast.
    expect([syncStore.label, showToast.mock.calls]).toEqual(['Perlu Perbarui Sesi', []])
    await syncToSupabase(false, true, { reason: 'HEADER_MANUAL_SYNC' })
    expect(openGuard.mock.calls).toEqual([['reauth']])
    await primary.recover()
    await syncToSupabase(false, true, { showToast: true })
    // Two toasts in all: the expired session from the cycle that the header started, and the
    // success of the one after the recovery.
    expect(showToast.mock.calls.map(([text]) => text)).toEqual([
      expect.stringContaining('Sesi cloud kedaluwarsa'),
      `Sinkronisasi Cloud Berhasil (${pos.settings.lastSyncTime})`,
    ])
    vi.unstubAllGlobals()
  })
})
