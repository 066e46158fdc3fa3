/*
 * Tests the owner's lists and the texts made from them: stock movements, supplier claims, payment
 * badges, members and the two CSV exports. Some functions take their rows as arguments; the
 * filtered movements and the sales export read the shared dashboardData and filters instead. Tests
 * of that second kind fill the shared state first, and the hook after each test empties it again.
 */
import { afterEach, expect, test } from 'vitest'
import { daysAgo, debtOf, kopi, paymentOf, saleOf } from '../../../test/support/owner_records.js'
import {
  normalizeMemberRecord,
  normalizeStockMutationRecord,
  normalizeSupplierReturnRecord,
  summarizeAttendanceShifts,
} from '../../domain/index.js'
import { filters } from '../data/filters.js'
import { dashboardData, emptyLists } from '../data/state.js'
import { buildAttendanceCsv } from './attendance_csv.js'
import { describeSettlements } from './claims.js'
import { calculateMemberSummary, filterAndSortMembers } from './members.js'
import { describeMovement, getFilteredMutations, getFilteredStockOpname, sortMovements } from './movements.js'
import { getPaymentBadgeMeta } from './payment_badge.js'
import { exportTransactionsCsv } from './sales_csv.js'

/**
 * A sale unless the fields name another type, since they are spread last.
 */
const movement = (fields: object) => normalizeStockMutationRecord({ type: 'OUT_SALE', ...fields })
const idsOf = (list: readonly { id: string }[]) => list.map(({ id }) => id)

afterEach(() => {
  // Assigns into the existing object, because the modules under test hold a reference to that same
  // one.
  Object.assign(dashboardData, emptyLists())
  filters.dateFilter = 'today'
})

// A known type decides the sign whatever sign was stored: a sale of 2 or -2 reads -2, and a repack
// result of -40 reads +40. ADJUST takes its sign from the quantity. A note or an id can override
// the type, as with the manual correction and the voided LPB. An unknown type is shown under its
// own name.
test.each([
  [{ type: 'OUT_SALE', qty: 2 }, 'Jual Kasir', '-2 pcs'],
  [{ type: 'OUT_SALE', qty: -2 }, 'Jual Kasir', '-2 pcs'],
  [{ type: 'IN_REPACK', qty: -40 }, 'Hasil Repack', '+40 pcs'],
  [{ type: 'ADJUST', qty: -3 }, 'Koreksi Manual (-) · Non-Laba', '-3 pcs'],
  [{ type: 'SO_PLUS', qty: 3, note: 'Koreksi stok manual (2 → 5)' }, 'Koreksi Manual (+) · Non-Laba', '+3 pcs'],
  [{ type: 'SO_MINUS', qty: -5, id: 'mut-void-1' }, 'Batal LPB · Non-Laba', '-5 pcs'],
  [{ type: 'OUT', qty: 4 }, 'OUT', '+4 pcs'],
])('the movement %j reads "%s", %s', (fields, label, quantity) => {
  expect(describeMovement(movement(fields))).toMatchObject({ label, quantity })
})

// A date that can't be read counts as the oldest, so it is last in one direction and first in the
// other. Sorting by quantity goes by size without the sign, which puts -9 on top; the two
// movements of 2 keep their input order.
test.each([
  ['date_desc', ['noon', 'morning', 'yesterday', 'unreadable']],
  ['date_asc', ['unreadable', 'yesterday', 'morning', 'noon']],
  ['qty_desc', ['yesterday', 'morning', 'noon', 'unreadable']],
])('movements in the order %s, with times as a till writes them', (order, ids) => {
  const movements = [
    movement({ id: 'morning', date: '2026-08-05', time: '08:00:00', qty: 2 }),
    movement({ id: 'noon', date: '2026-08-05', time: '12.30.00', qty: 2 }),
    movement({ id: 'unreadable', date: 'kemarin', qty: 1 }),
    movement({ id: 'yesterday', date: '2026-08-04', qty: -9 }),
  ]
  expect(idsOf(sortMovements(movements, order))).toEqual(ids)
})

// A movement without a date is shown in both periods rather than lost. Seven days back is still
// inside '7days' and eight is not. That period has no upper end, so tomorrow's row passes, while
// 'today' leaves it out.
test.each([
  ['today', ['0', 'undated']],
  ['7days', ['-1', '0', '7', 'undated']],
] as const)('the movements of the period %s', (period, ids) => {
  const dated = [-1, 0, 7, 8].map((days) => movement({ id: String(days), date: daysAgo(days) }))
  // Blanked after the normalizer has run, so that no date it may fill in survives.
  dashboardData.mutations = [...dated, { ...movement({ id: 'undated' }), date: '', createdAt: '' }]
  filters.dateFilter = period
  expect(idsOf(getFilteredMutations())).toEqual(ids)
})

// The period stays on 'today', yet the count of 90 days ago is listed. A note about SO is enough
// for a row of type OUT, but a voiding id excludes a row even when its type and note both speak of
// a count.
test('counts are listed whatever their age, and corrections by hand are none', () => {
  dashboardData.mutations = [
    movement({ id: 'old', type: 'SO_MINUS', date: daysAgo(90) }),
    movement({ id: 'by-note', type: 'OUT', note: 'Penyesuaian SO rak 2' }),
    movement({ id: 'MUT-VOID-1', type: 'SO_MINUS', note: 'stock opname' }),
    movement({ id: 'sale' }),
  ]
  expect(idsOf(getFilteredStockOpname())).toEqual(['old', 'by-note'])
})

// Money from the drawer is joined with invoice credit, 50,000 + 20,000 = 70,000, and then named
// separately. A lowercase type still counts as credit. One credit of zero yields neither goods nor
// money, so the fallback text appears.
test.each([
  [{}, 'Tukar barang & potong faktur/uang'],
  [{ CASH_DRAWER: 50_000, CREDIT_NOTE: 20_000 }, 'Potong faktur/uang: Rp 70.000 (laci Rp 50.000)'],
  [{ REPLACE_GOODS: 9000, '': 1000, credit_note: 20_000 }, 'Tukar barang: 2 · Potong faktur/Owner: Rp 20.000'],
  [{ CREDIT_NOTE: 0 }, 'Barang pengganti masuk stok'],
])('claims settled by %j read "%s"', (values, text) => {
  const claims = Object.entries(values).map(([compensationType, totalClaim]) =>
    normalizeSupplierReturnRecord({ compensationType, totalClaim }),
  )
  expect(describeSettlements(claims)).toBe(text)
})

// Methods are trimmed, put in capitals and POINT is read as POIN; a missing method counts as cash.
// EDC keeps its name alone but becomes TF once points are added.
test.each([
  [undefined, 'TUNAI', 'TUNAI'],
  [' tunai+point ', 'TUNAI+POIN', 'TUNAI + POIN'],
  ['POIN', 'POIN', '100% POIN MEMBER'],
  ['kasbon+poin', 'KASBON+POIN', 'KASBON + POIN'],
  ['edc+point', 'TF+POIN', 'TRANSFER + POIN'],
  ['edc', 'EDC', 'EDC'],
])('the method %j has the badge %s', (method, label, detailLabel) => {
  expect(getPaymentBadgeMeta(method)).toMatchObject({ label, detailLabel })
})

/**
 * The last two must appear in no result below: MBR-003 is the demo member and 'gone' is inactive.
 * The names mix capitals and small letters to show that sorting ignores case.
 */
const members = [
  { id: 'undated', name: 'cici', totalSpend: 100_000, points: 5, address: 'Jl. Melati' },
  { id: 'older', name: 'Budi', totalSpend: 200_000, points: 1, phone: '081200001111', registeredAt: '2026-01-02' },
  { id: 'newer', name: 'ani', totalSpend: 100_000, points: 9, createdAt: '2026-03-04T01:00:00Z' },
  { id: 'MBR-003', totalSpend: 999 },
  { id: 'gone', isActive: false, totalSpend: 999 },
].map((member) => normalizeMemberRecord(member))

// The date is registeredAt or createdAt, and a member with neither comes last. Equal spending
// keeps the input order. In a phone search, +62 stands for the leading 0 and dashes are dropped,
// so '+62 812-0000' finds 081200001111.
test.each([
  ['', 'newest', ['newer', 'older', 'undated']],
  ['', 'highest_spend', ['older', 'undated', 'newer']],
  ['', 'highest_points', ['newer', 'undated', 'older']],
  ['', 'name_asc', ['newer', 'older', 'undated']],
  [' MELATI ', 'newest', ['undated']],
  ['+62 812-0000', 'newest', ['older']],
])('members searched for %j, in the order %s', (query, sort, ids) => {
  expect(idsOf(filterAndSortMembers(members, query, sort))).toEqual(ids)
})

// The average is 400,000 / 3, rounded to whole rupiah.
test('demo members and deleted ones count in no sum', () => {
  expect(calculateMemberSummary(members)).toEqual({
    totalCount: 3,
    totalPoints: 15,
    totalSpend: 400_000,
    avgSpend: 133_333,
  })
})

test("the sales text has the period's sales, and the debts of every period", () => {
  // With nothing loaded the text is the header line alone, without a debt section.
  expect(exportTransactionsCsv()).not.toContain('\n')
  // Yesterday's sale falls outside 'today', while the debt of 2020 is listed regardless. The sale
  // has no due date in its fields here, so the one expected comes from the account that belongs to
  // TRX-A.
  Object.assign(dashboardData, {
    transactions: [
      saleOf(kopi, 20, { id: 'TRX-A', cashier: 'Siti, "Ti"', paymentMethod: 'KASBON', cashTendered: 25_000 }),
      saleOf(kopi, 1, { date: daysAgo(1) }),
    ],
    kasbonRecords: [debtOf('A', { dpAmount: 25_000, dueDate: '2020-02-01', date: '2020-01-01' })],
    kasbonPayments: [paymentOf('A', 25_000, { isDp: true }), paymentOf('A', 5000, { paymentMethod: 'retur_credit' })],
  })
  // The full margin of 20 × 1,500 = 30,000 counts although most of the sale is unpaid.
  const profit = 20 * (kopi.priceA - kopi.costPrice)
  // The sale row shows the debt as agreed, 100,000 - 25,000 = 75,000. The debt row shows it now:
  // the 5,000 of returned goods counts as an instalment, which leaves 70,000. Texts are quoted
  // with inner quotes doubled, while numbers stay bare.
  expect(exportTransactionsCsv().split('\n')).toEqual([
    'ID Transaksi,Tanggal,Jam,Kasir,Shift,Terminal,Metode Bayar,Grand Total,Potongan Poin,Total Bayar,DP Kasbon,Piutang Kasbon,Jatuh Tempo,Laba Bersih',
    `"TRX-A","${daysAgo(0)}","10.00.00","Siti, ""Ti""","Shift 1","K1","KASBON",100000,0,100000,25000,75000,"2020-02-01",${profit}`,
    '',
    '--- RINCIAN PIUTANG KASBON ---',
    'ID Kasbon,No Struk,Tanggal Nota,Pelanggan,No WA / HP,Total Tagihan,DP Tunai,Cicilan Masuk,Total Terbayar,Sisa Piutang,Jatuh Tempo,Status,Catatan',
    '"A","TRX-A","2020-01-01","Bu Ani","081234567890",100000,25000,5000,30000,70000,"2020-02-01","JATUH TEMPO",""',
  ])
})

// The night shift's end carries the date of its start although 06:00 is earlier than 22:00; it
// still counts as 480 minutes. The running shift has an empty duration, not a zero, and '07.30'
// comes out as '07:30'.
test('the attendance file has a night shift and one that is still running', () => {
  const day = { date: '2026-08-05', nik: '1001', name: 'Siti "Ti"' }
  const shifts = summarizeAttendanceShifts([
    { ...day, shift: '2', type: 'MASUK', time: '22:00' },
    { ...day, shift: '2', type: 'PULANG', time: '06:00' },
    { ...day, shift: '1', type: 'MASUK', time: '07.30' },
  ])
  expect(buildAttendanceCsv(shifts).split('\n')).toEqual([
    '"Tanggal","NIK","Nama Karyawan","Role","Shift","Terminal","Jam Masuk","Jam Pulang","Durasi (Menit)","Durasi","Status"',
    '"05/08/2026","1001","Siti ""Ti""","KASIR","Shift 2","K1","22:00","06:00","480","8j","SELESAI"',
    '"05/08/2026","1001","Siti ""Ti""","KASIR","Shift 1","K1","07:30","-","","Berjalan","BERTUGAS"',
  ])
})
