/*
 * Checks how a terminal slot is read from text, and which records and sales count as those of the
 * cashier Sari on terminal K1.
 */
import { expect, test } from 'vitest'
import { isRecordOfActiveCashier, isSaleOfCashier, terminalSlotFromText } from './klerk_ownership.js'

const sari = { activeUser: { nik: '1002', name: 'Sari' }, terminalSlot: 'K1' }

test.each([
  [' k2 ', 'K2'],
  ['TRX-K2-20260705-1', 'K2'],
  ['2', ''],
  ['POS-02', ''],
  [undefined, ''],
])('reads the slot of %o', (text, slot) => {
  expect(terminalSlotFromText(text)).toBe(slot)
})

// The last two columns are the answers for a record in general and for a sale. In the last row
// `terminalId` is present and so wins over the id: '2' names no slot, and the K2 in the id is
// never looked at.
test.each([
  ['her NIK', { cashierNik: '1002', cashier: 'Budi' }, true, true],
  ['the NIK of another', { cashierNik: '1003', cashier: 'Sari' }, false, false],
  ['her name', { cashier: ' SARI ' }, true, true],
  ['her NIK as a name', { cashier: '1002' }, true, true],
  ['the name of another', { cashier: 'Budi' }, false, false],
  ['nobody', {}, true, true],
  ['whoever was there', { cashier: 'Kasir 1' }, true, true],
  ['the main cashier', { cashier: 'Kasir Utama' }, true, false],
  ['her terminal', { terminal: 'k1' }, true, true],
  ['another terminal', { cashierNik: '1002', terminal: 'K2' }, false, false],
  ['another terminal in its id', { id: 'CDR-TOKO1-K2-20260705-1' }, false, false],
  ['no slot in its terminal', { terminalId: '2', id: 'CDR-K2-1' }, true, true],
])('a record that names %s', (_, record, isHers, isHerSale) => {
  expect([isRecordOfActiveCashier(record, sari), isSaleOfCashier(record, sari)]).toEqual([isHers, isHerSale])
})

// The NIK is cut off before names are compared, so '(1003)' itself decides nothing here; 'Budi'
// does.
test('finds the cashier of a cash drop before the NIK in parentheses', () => {
  expect(isRecordOfActiveCashier({ cashier: 'Sari (1002)' }, sari)).toBe(true)
  expect(isRecordOfActiveCashier({ cashier: 'Budi (1003)' }, sari)).toBe(false)
})
