/*
 * Checks which voided invoices a new delivery may replace, and which moment counts as its arrival.
 * The receipts pass through the domain's normalizers, so the rules meet records in their stored
 * form. The void and the replacement are told through the note alone, as after a reload.
 */
import { expect, test } from 'vitest'
import { type LpbRecord, normalizeLpbRecord, normalizeStockMutationRecord } from '../../domain/index.js'
import { awaitingReplacement, deliveredAt, replacementNote } from './receipt_rules.js'

/**
 * The barcode is "8" before the product id, so KOPI gets 8KOPI; the given fields override these
 * defaults.
 */
const receipt = (id: string, productId: string, fields: object = {}) =>
  normalizeLpbRecord({ id, invoiceNo: id, items: [{ productId, barcode: `8${productId}`, qty: 12 }], ...fields })
const voidedOn = (day: string) => ({ note: `[DIBATALKAN] Oleh Budi (K1) (${day}) | titip` })

/**
 * One hour into 5 March at +07:00, when it is still 4 March in Greenwich. A void of 2 March is
 * still awaited, one of 1 March no longer.
 */
const now = Date.parse('2026-03-05T01:00:00+07:00')
const wrong = receipt('43', 'KOPI', voidedOn('2026-03-02'))
const replacement = receipt('44', 'KOPI', { note: replacementNote(wrong) })

// Each row holds the title, the entered receipt, the stored ones and the expected ids. Receipts of
// one invoice are joined by "and", separate invoices stand apart.
test.each<[string, LpbRecord, LpbRecord[], string[]]>([
  ['of an article of a voided one', receipt('77', 'KOPI'), [wrong], ['43']],
  [
    'of an article that has got another id since',
    receipt('77', 'X', { items: [{ barcode: '8KOPI' }] }),
    [wrong],
    ['43'],
  ],
  ['of other goods, under the same number', receipt('43', 'TEH'), [wrong], ['43']],
  ['four days after the void', receipt('77', 'KOPI'), [receipt('43', 'KOPI', voidedOn('2026-03-01'))], []],
  ['beside one that stands', receipt('77', 'KOPI'), [receipt('43', 'KOPI', { note: 'titip (2026-03-05)' })], []],
  ['after the replacement', receipt('77', 'KOPI'), [replacement, wrong], []],
  [
    'after a replacement that was voided too',
    receipt('77', 'KOPI'),
    [{ ...replacement, note: `${voidedOn('2026-03-04').note} | ${replacement.note}` }, wrong],
    ['44'],
  ],
  [
    'of an invoice that was entered and voided twice',
    receipt('77', 'KOPI'),
    [receipt('43-2', 'TEH', { ...voidedOn('2026-03-05'), invoiceNo: 'INV-43' }), wrong],
    ['43-2 and 43'],
  ],
  [
    'of articles of two voided ones',
    receipt('77', 'KOPI'),
    [receipt('42', 'KOPI', voidedOn('2026-03-05')), wrong],
    ['42', '43'],
  ],
])('a delivery %s may take the place of %#', (_, entered, receipts, awaited) => {
  const invoices = awaitingReplacement(entered, receipts, now)
  expect(invoices.map((invoice) => invoice.map(({ id }) => id).join(' and '))).toEqual(awaited)
})

test('what takes the place of others came when those came, also where another till has entered both', () => {
  const [first, second] = [
    { ...wrong, createdAt: '2026-03-01T02:00:00.000Z' },
    { ...replacement, createdAt: '2026-03-02T02:00:00.000Z' },
  ]
  expect(deliveredAt(second, [second, first], [])).toBe(first.createdAt)
  // Names both earlier receipts; the second leads on to the first, so both paths end at 1 March.
  const third = receipt('45', 'KOPI', { note: `${replacementNote(second)} | ${replacementNote(first)}` })
  expect(deliveredAt(third, [second, first], [])).toBe(first.createdAt)
  const timestamp = '2026-03-01T02:00:01.000Z'
  // A supplier movement of the first receipt outranks its createdAt, here by one second.
  const own = normalizeStockMutationRecord({ id: 'M', type: 'IN_SUPPLIER', qty: 12, lpbId: first.id, timestamp })
  expect(deliveredAt(second, [second, first], [own])).toBe(timestamp)
})
