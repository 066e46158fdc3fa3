/*
 * Runs the stock sections of the owner page in a real browser and checks the texts that the owner
 * reads. Each test loads its records through showDashboard, opens a section and then types or
 * clicks as a user would. The records pass through the normalizers of the domain first, so a test
 * names just the fields it is about.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import {
  click,
  daysAgo,
  fill,
  isVisible,
  openSection,
  rowsOf,
  showDashboard,
  textOf,
} from '../../../../test/support/owner_page.js'
import {
  normalizeLpbRecord,
  normalizeRepackRecord,
  normalizeStockMutationRecord,
  normalizeSupplierReturnRecord,
  normalizeWasteRecord,
} from '../../../domain/index.js'
import { dashboardData } from '../../data/state.js'

const MOVEMENTS = 'mutations-history-tbody'
/**
 * The id doubles as the product name, so a row can be recognised by its first word. Later fields
 * override the defaults, which make a sale of one piece today.
 */
const movement = (id: string, fields: object = {}) =>
  normalizeStockMutationRecord({ id, productName: id, type: 'OUT_SALE', qty: 1, date: daysAgo(0), ...fields })

// The size is set before each test, so a layout that depends on the width is the same for all of
// them.
beforeEach(() => page.viewport(1366, 768))

test('a day without movements shows the latest fifty, in whatever order they were loaded', () => {
  // M0 is 80 days old and M79 one day old, so nothing falls on today. The oldest is loaded first,
  // and a list that kept the load order would begin with the wrong row.
  showDashboard({
    mutations: Array.from({ length: 80 }, (_, index) => movement(`M${index}`, { date: daysAgo(80 - index) })),
  })
  openSection('section-mutations-history')
  // The notice takes a row of its own; the first movement and 49 others make the fifty.
  const [notice, first, ...others] = rowsOf(MOVEMENTS)
  expect(notice).toContain('Belum ada mutasi stok hari ini.')
  expect([first?.split(' ')[0], others.length, textOf('#mutations-badge-count')]).toEqual([
    'M79',
    49,
    '50 Mutasi (Terakhir)',
  ])
  // M7 and M70 to M79 would match, yet the list is empty: a search looks at today and not at the
  // fallback.
  fill('#mutations-search-input', 'M7')
  expect(rowsOf(MOVEMENTS)).toEqual(['Belum ada riwayat mutasi barang pada filter ini.'])
})

test('a long history is drawn in steps, and the chip singles out what was corrected by hand', () => {
  const reversed = movement('MUT-VOID-1', { type: 'SO_MINUS', qty: -5, operator: 'Budi' })
  // 249 sales and one correction make 250, and the correction is loaded last.
  showDashboard({ mutations: [...Array.from({ length: 249 }, (_, index) => movement(`M${index}`)), reversed] })
  openSection('section-mutations-history')
  // The first step shows 100 rows and the click adds 100, which leaves 50 of the 250.
  click(`#${MOVEMENTS} [data-load-more="100"]`)
  expect(document.querySelector(`#${MOVEMENTS} .load-more p`)?.textContent).toBe(
    'Menampilkan 200 dari 250 mutasi (50 lainnya)',
  )

  expect(textOf('#mutations-adjust-audit-chip')).toBe('1 Koreksi Manual · Non-Laba')
  click('#mutations-adjust-audit-chip')
  expect(rowsOf(MOVEMENTS)).toEqual([
    expect.stringMatching(/ MUT-VOID-1 · [\d-]+ -5 pcs Batal LPB · Non-Laba .* Otorisasi: Budi$/),
  ])
  // The second press brings back every type, and the list starts again at its first step: 100
  // movements and the row that loads more, not the 200 opened before.
  click('#mutations-adjust-audit-chip')
  expect(rowsOf(MOVEMENTS)).toHaveLength(101)
})

test('a count is a surplus by its type before its sign', () => {
  // SO_PLUS with -2 must read "+2", since the type outranks the sign. SO_ADJUSTMENT says nothing
  // of a direction, and its 0 is shown as a shortage. The newer record is loaded last but must
  // come first.
  showDashboard({
    mutations: [
      movement('older', { type: 'SO_ADJUSTMENT', qty: 0, createdAt: '2026-01-01T00:00:00Z' }),
      movement('newer', { type: 'SO_PLUS', qty: -2, createdAt: '2026-01-02T00:00:00Z' }),
    ],
  })
  openSection('section-so-history')
  expect(rowsOf('so-history-tbody')).toEqual([
    expect.stringContaining('newer · PLU: - +2 pcs Fisik Lebih (+)'),
    expect.stringContaining('older · PLU: - -0 pcs Fisik Kurang (-)'),
  ])
})

test('goods receipts have their own range and search, and a card opens its lines', () => {
  const items = [{ name: 'Gula', qty: 1200, costPrice: 2500 }]
  // LPB-2 has a total of 0 and LPB-1 has none, so the value must come from the lines: 1.200 ×
  // 2.500 = 3.000.000.
  showDashboard({
    lpbRecords: [
      normalizeLpbRecord({
        id: 'LPB-2',
        date: '2026-02-01',
        invoiceNo: 'F-77',
        paymentStatus: 'Belum Lunas',
        totalValue: 0,
        items,
      }),
      normalizeLpbRecord({ id: 'LPB-1', date: '2026-01-31', note: '[DIBATALKAN] salah', items }),
    ],
  })
  openSection('section-lpb-history')
  // A cancelled receipt stays in the list with its value and is marked as cancelled.
  expect(rowsOf('lpb-history-tbody')[1]).toContain('Rp 3.000.000 DIBATALKAN 1 SKU · 1.200 pcs')
  expect(textOf('#lpb-history-tbody .badge[data-tone="warn"]')).toBe('BELUM LUNAS')
  // Both ends of the range are the day of LPB-2, which must still be found; LPB-1, a day earlier,
  // drops out.
  fill('#lpb-filter-from', '2026-02-01')
  fill('#lpb-filter-to', '2026-02-01')
  expect(textOf('#lpb-history-badge')).toBe('1 Dokumen LPB')

  click('#lpb-history-tbody > tr')
  expect(textOf('#owner-lpb-detail-content')).toContain(
    'Gula 1.200 × Rp 2.500 Rp 3.000.000 Total Nilai LPB Rp 3.000.000',
  )
  click('#modal-owner-lpb-detail footer button')
  // The records go while the drawn card stays, so the click asks for a receipt that is no longer
  // there. A toast must appear and the dialog must stay shut.
  dashboardData.lpbRecords = []
  click('#lpb-history-tbody button')
  expect([textOf('#owner-toast-container p'), isVisible('#modal-owner-lpb-detail')]).toEqual([
    'Data LPB tidak ditemukan!',
    false,
  ])
})

// One run searches the note in another letter case, the other the barcode of the product made. The
// repack called 'other' has neither and must vanish.
test.each(['promo lebaran', '8991234'])('a repack is found by %j', (search) => {
  const goods = {
    sourceProductName: 'Bal',
    sourceQty: 2,
    targetProductName: 'Pak',
    targetQty: 40,
    targetBarcode: '8991234',
  }
  const repack = normalizeRepackRecord({ ...goods, appliedCostPrice: 2500, notes: 'Promo Lebaran' })
  showDashboard({ repackLogs: [normalizeRepackRecord({ id: 'other' }), repack] })
  openSection('section-repack-history')
  fill('#repack-history-search', search)
  expect(rowsOf('repack-history-tbody')).toEqual([
    expect.stringMatching(/^ASAL: Bal \(-2\) → HASIL: Pak \(\+40\) .*Total Rp 100.000 HPP Rp 2.500 \/ pcs/),
  ])
})

test('the menu counts the open claims from the start, and leads to them', () => {
  const items = ['A', 'B', 'C'].map((productName) => ({ productName, qty: 2 }))
  // A recorded loss of 0 is worked out as 4 × 1.500 = 6.000. The date of 2020 shows that the
  // period does not narrow this list.
  showDashboard({
    wasteRecords: [normalizeWasteRecord({ totalLoss: 0, costPrice: 1500, qty: 4, date: '2020-01-01' })],
    supplierReturns: [
      normalizeSupplierReturnRecord({ items, totalClaim: 30_000 }),
      normalizeSupplierReturnRecord({ status: 'selesai', compensationType: 'CASH_DRAWER', totalClaim: 5000 }),
    ],
  })
  // Read before the section is opened, so the badge cannot depend on its lists having been drawn.
  expect(textOf('[data-owner-badge="waste"]')).toBe('1')
  openSection('section-waste-returns-monitoring')
  click('[data-owner-action="switch-waste-tab"][data-waste-tab="retur"]')
  // The settled claim of 5.000 stays out of the pending total.
  expect(['#owner-waste-total-loss', '#owner-sup-claims-pending-total'].map(textOf)).toEqual([
    'Rp 6.000',
    '1 Klaim (Rp 30.000)',
  ])
  expect(['#owner-waste-pane-table', '#owner-sup-claims-pane-table'].map(isVisible)).toEqual([false, true])
  // Three items give the first name and "+2 item", and 3 × 2 pieces give 6. The settled claim is
  // listed as well, with the place its money went to.
  expect(rowsOf('owner-sup-claims-tbody')).toEqual([
    expect.stringMatching(/^A \(\+2 item\) \(6 Pcs\) .* MENUNGGU Kompensasi: Tukar barang baru Kasir$/),
    expect.stringContaining('SELESAI Kompensasi: Tunai masuk laci kasir · +Kas Laci'),
  ])
})
