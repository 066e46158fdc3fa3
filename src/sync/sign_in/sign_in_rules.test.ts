/*
 * Checks the sign-in's plain rules and the reading of the web API's answers, without a page or a
 * backend. The tables set inputs just inside a limit beside others just outside it.
 */
import { expect, test } from 'vitest'
import { pinDigest } from '../../domain/index.js'
import { isValidVendorWaNumber, normalizeVendorWaDigits } from '../vendor_contact.js'
import { formatWaOfflineNotice, matchLocalStore, newStoreFault, normalizeWaDigits } from './sign_in_rules.js'
import { parseOtpResponse, parseStoreSessionResponse, signedUpStore } from './web_api.js'

// Five digits stay as they are, while six get 62 in front. For support, 12345678 is one digit
// short and gives an empty text; 123456789 passes.
test.for([
  ['0857-2468', '628572468', '628572468'],
  ['857246', '62857246', ''],
  ['98765', '98765', ''],
  ['+62 812 0000 1', '6281200001', '6281200001'],
  ['12345678', '6212345678', ''],
  ['123456789', '62123456789', '62123456789'],
] as const)("the number %s is %s for a store and %j for the vendor's support", ([typed, ofStore, ofVendor]) => {
  expect([normalizeWaDigits(typed), normalizeVendorWaDigits(typed, '')]).toEqual([ofStore, ofVendor])
})

test('the example number of the settings is no support number, however it is written', () => {
  expect(['0812-3456-7890', '0812-3456-7891'].map(isValidVendorWaNumber)).toEqual([false, true])
})

// Each row spoils one field of a valid store. 62812345 has eight digits, one fewer than a phone
// needs.
test.for([
  [{ storeName: 'A' }, 'storeName'],
  [{ phone: '62812345' }, 'phone'],
  [{ pin: '123' }, 'pin'],
  [{ pin: '12345a' }, 'pin'],
  [{ pin: '1234567' }, 'pin'],
  [{}, undefined],
] as const)('a new store with %j is refused for its %s', ([change, field]) => {
  expect(newStoreFault({ storeName: 'AB', phone: '628123456', pin: '1234', ...change })?.field).toBe(field)
})

// 1111222 is part of the stored number, but its seven digits are too few to count as a phone. The
// last row types a digest, which doesn't pass for the PIN it was made from.
test.for([
  ['str-ab12', '111111', true],
  ['Bu@Toko.example', '222222', true],
  ['0812 1111 2222', '111111', true],
  ['1111222', '111111', false],
  ['Toko Bu Sri', '111111', false],
  ['STR-AB12', '333333', false],
  ['STR-AB12', pinDigest('222222'), false],
] as const)('offline, %s with the PIN %s signs in: %s', ([identifier, pin, isKnown]) => {
  const contact = { ownerPhone: '6281211112222', ownerEmail: 'bu@toko.example' }
  const account = {
    storeId: 'STR-AB12',
    clientName: 'Toko Bu Sri',
    activeSlot: 'K1',
    pin: '111111',
    ...contact,
  } as const
  const store = matchLocalStore(identifier, pin, account, { supervisorPin: pinDigest('222222') })
  expect(store?.store_id).toBe(isKnown ? 'STR-AB12' : undefined)
})

test('an answer counts only by fields of the right type, and with a good status', () => {
  // The text 'true' is no success, whereas the text '17' is read as a number.
  expect(parseOtpResponse({ success: 'true', expiresAt: '17', phone: 62 })).toMatchObject({
    success: false,
    expiresAt: 17,
    phone: '',
    waSent: true,
  })
  expect([parseOtpResponse({ success: true }, 500).success, parseOtpResponse([]).success]).toEqual([false, false])
  const form = { storeName: 'Toko', phone: '628120007788', email: '' }
  // With no ID in the answer, the store's ID is made from the last four digits of its number.
  expect(signedUpStore(parseStoreSessionResponse({ success: true }), form).store_id).toBe('STR-7788')
})

test("the gateway's notice never points to the hidden e-mail button", () => {
  expect(formatWaOfflineNotice(' Sedang padat ')).toBe('Sedang padat')
  expect(formatWaOfflineNotice('Klik KIRIM VIA EMAIL DARURAT')).toBe(formatWaOfflineNotice())
})
