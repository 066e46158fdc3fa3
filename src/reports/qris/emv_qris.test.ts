import { expect, test } from 'vitest'
import { buildDemonstrationPayload, PLACEHOLDER_NMID, parseEmvCoQris } from './emv_qris.js'

const tlv = (tag: string, value: string) => `${tag}${String(value.length).padStart(2, '0')}${value}`
const QRIS = tlv('00', 'ID.CO.QRIS.WWW')
const NATIONAL = tlv('51', QRIS + tlv('02', 'ID1020219876505'))

test.each([
  [
    'a whole payload',
    `010211${NATIONAL}5802ID5909TOKO MAJU6007BANDUNG6304ABCD`,
    'TOKO MAJU',
    'ID1020219876505',
    'BANDUNG',
  ],
  [
    'the national template over an earlier one',
    tlv('26', tlv('01', 'ID1111111111')) + NATIONAL,
    '',
    'ID1020219876505',
    '',
  ],
  [
    'the first of two others',
    tlv('26', tlv('01', 'id11111111')) + tlv('27', tlv('01', 'ID22222222')),
    '',
    'id11111111',
    '',
  ],
  ['plain digits of a QRIS template', tlv('26', QRIS + tlv('01', '93600001')), '', '93600001', ''],
  ['no digits of a foreign template', tlv('26', tlv('00', 'COM.BANK') + tlv('01', '93600001')), '', '', ''],
  ['a lenient length, and no blank name', '59 4TOKO5902  600A', 'TOKO', '', ''],
  ['past a broken length', `01-1${QRIS}0206idab12XX5802ID5904TOKO6004SOLO`, 'TOKO', 'IDAB12', ''],
  ['an id with its length', '01XX0212id1234567890123', '', 'ID1234567890', ''],
  ['a bare id, and no name that overruns', '01XXid12345678901239995802ID5920TOKO', '', 'ID1234567890123', ''],
])('reads %s', (_what, rest, merchantName, nmid, merchantCity) => {
  const qrisString = `000201${rest}`
  expect(parseEmvCoQris(` ${qrisString}\n`)).toEqual({ qrisString, merchantName, nmid, merchantCity })
})

test('what is no QRIS payload names no merchant', () => {
  const nothing = { merchantName: '', nmid: '', merchantCity: '' }
  expect(parseEmvCoQris(' 5802ID5904TOKO ')).toEqual({ qrisString: '5802ID5904TOKO', ...nothing })
  expect(parseEmvCoQris(201)).toEqual({ qrisString: '', ...nothing })
})

test('the demonstration payload carries the NMID and twenty characters of the name', () => {
  expect(buildDemonstrationPayload(PLACEHOLDER_NMID, 'TOKO KASIR')).toBe(
    '00020101021126580014ID.CO.QRIS.WWW0114ID1020304050605204581253033605802ID5910TOKO KASIR6007JAKARTA6304',
  )
  expect(parseEmvCoQris(buildDemonstrationPayload(PLACEHOLDER_NMID, 'A'.repeat(25)))).toMatchObject({
    merchantName: 'A'.repeat(20),
    nmid: PLACEHOLDER_NMID,
    merchantCity: '',
  })
})
