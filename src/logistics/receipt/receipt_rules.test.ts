import { expect, test } from 'vitest'
import { type LpbRecord, normalizeLpbRecord } from '../../domain/index.js'
import { replacedBy } from './receipt_rules.js'

const receipt = (invoiceNo: string, productId: string, fields?: Partial<LpbRecord>) =>
  normalizeLpbRecord({ id: invoiceNo, invoiceNo, date: '2026-03-02', items: [{ productId, qty: 12 }], ...fields })

const wrong = receipt('43', 'KOPI', { date: '2026-03-01', note: '[DIBATALKAN] Oleh Budi (2026-03-02) | titip' })

test.each<[string, LpbRecord, LpbRecord[], boolean]>([
  ['under its number', receipt('43', 'TEH'), [wrong], true],
  ['under the right number', receipt('42', 'KOPI'), [wrong], true],
  ['that has nothing to do with it', receipt('42', 'TEH'), [wrong], false],
  ['of more of its goods', receipt('42', 'KOPI', { items: [...wrong.items, ...wrong.items] }), [wrong], false],
  ['under its number on a later day', receipt('43', 'KOPI', { date: '2026-03-09' }), [wrong], false],
  ['after what was entered anew', receipt('44', 'KOPI'), [receipt('42', 'KOPI'), wrong], false],
  [
    'under its number, after an earlier one of the same goods',
    receipt('43', 'KOPI', { items: wrong.items.map((item) => ({ ...item, qty: 5 })) }),
    [wrong, receipt('7', 'KOPI', { createdAt: '2026-02-28T01:00:00.000Z' })],
    true,
  ],
  [
    'beside an older one of the same goods',
    receipt('42', 'KOPI'),
    [wrong, receipt('7', 'KOPI', { date: '2026-02-01' })],
    true,
  ],
])('a delivery %s takes the place of a voided one, or not', (_, entered, receipts, isReplacement) => {
  expect(replacedBy(entered, receipts)).toBe(isReplacement ? wrong : undefined)
})
