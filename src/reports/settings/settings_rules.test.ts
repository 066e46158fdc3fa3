/*
 * Checks the rules behind the settings form without a page: what edits save, how a helpdesk number
 * is normalised, and how points rules are read, described and changed. The tables feed typed texts
 * to the functions and compare the resulting settings. Most rows are edge cases such as emptied
 * fields, zeros and negative numbers.
 */
import { expect, test } from 'vitest'
import { deployment, INITIAL_SETTINGS, resolvePointsRules, type StoreSettings } from '../../domain/index.js'
import { formatWhatsAppNumber } from './helpdesk_rules.js'
import { changePointsRules, pointsSettings, readPointsTerms, simulationSentence } from './points_rules.js'
import { type FormValues, settingsFromForm } from './settings_fields.js'

/**
 * The phone here differs from the store's own empty one, so the last row of the table below would
 * notice if a borrowed receipt line were written back unedited.
 */
const PROFILE = {
  storeName: 'Toko',
  storeTagline: '',
  storeAddress: '',
  storePhone: '0811',
  receiptFooter: '',
  storeId: '',
}
/**
 * The `data:image/` prefix matters: it is what makes an emptied picture field keep the stored
 * picture and its code.
 */
const UPLOADED = { qrisStaticImageUrl: 'data:image/png;base64,AAAA', qrisString: '000201' }

// Each row holds the edits, what the store has set over the initial settings, and what must be in
// force after the save. A step of '-5' isn't 0 or more, so it becomes 200, with one point a step
// in place of the former 5.
test.each<[FormValues, StoreSettings, StoreSettings]>([
  [{ 'setting-store-name': '' }, { storeName: 'Toko Lama' }, { storeName: 'Toko Lama' }],
  [{ 'setting-store-name': '' }, { storeName: 'TOKO DEMO VELMORAN' }, { storeName: 'Toko Kasir' }],
  [{ 'setting-store-code': '', 'setting-pos-number': '' }, {}, { storeCode: 'T088', posNumber: '01' }],
  [{ 'setting-store-address': '' }, { storeAddress: 'Jl. Lama' }, { storeAddress: '' }],
  [{ 'setting-member-point-step': '-5' }, { pointsEarned: 5 }, { pointsPerSpend: 200, pointsEarned: 1 }],
  [
    { 'setting-member-point-step': '500' },
    { pointsEnabled: false },
    { pointsSpendThreshold: 500, pointsEnabled: true },
  ],
  [{ 'setting-member-point-value': '0' }, { pointValue: 9 }, { pointValue: 1, pointValueRupiah: 1 }],
  [{ 'setting-member-point-value': '12abc' }, {}, { memberPointRedeemValue: 12 }],
  [{ 'setting-printer-feed-lines': '0' }, {}, { printerFeedLines: 3 }],
  [{ 'printer-paper-size': '80mm' }, {}, { paperWidth: '80mm' }],
  [{ 'setting-qris-image-url': '' }, UPLOADED, UPLOADED],
  [{ 'setting-qris-image-url': '' }, { qrisStaticImageUrl: 'https://toko.example/q.png' }, { qrisStaticImageUrl: '' }],
  [{ 'setting-qris-image-url': 'https://toko.example/new.png' }, UPLOADED, { qrisString: '' }],
  [{ 'setting-bank-name': 'BRI' }, UPLOADED, UPLOADED],
  [{ 'setting-supabase-url': '' }, { supabaseUrl: 'https://own.example//' }, { supabaseUrl: 'https://own.example' }],
  [{ 'setting-helpdesk-wa': '' }, { helpdeskWa: '628111222333' }, { helpdeskWa: '628111222333' }],
  [{}, { storeName: 'Toko Uji' }, { qrisMerchantName: 'Toko Uji' }],
  [{}, { bankName: '', qrisMode: '' }, { bankName: 'BCA', qrisMode: 'MIDTRANS', storePhone: '', qrisMerchantName: '' }],
])('the edits %j of a store with %j save %j', (edits, own, expected) => {
  const stored = { ...INITIAL_SETTINGS, ...own }
  // The changes are laid over the stored settings as a save does, so a row can also prove that an
  // untouched value survives. Only the keys named in the row are compared.
  expect({ ...stored, ...settingsFromForm(edits, stored, PROFILE) }).toMatchObject(expected)
})

// '2155512' gets 62 in front and passes with nine digits. '0857112' has its 0 replaced, which
// makes 62857112, and eight digits are too few, so the support number is taken.
test.each([
  [' 0857 1122 334', '628571122334'],
  ['8571122334', '628571122334'],
  ['+62 857-1122-334', '628571122334'],
  ['2155512', '622155512'],
  ['0857112', deployment.supportWhatsApp],
  ['', deployment.supportWhatsApp],
])('the helpdesk number "%s" is %s', (typed, number) => {
  expect(formatWhatsAppNumber(typed)).toBe(number)
})

/**
 * Texts left out count as empty, so `terms()` gives the defaults: one point for 200, worth 1,
 * redeemable from 100.
 */
const terms = (...[pointsPerSpend = '', pointsEarned = '', pointValueRupiah = '', minRedeemPoints = '']: string[]) =>
  readPointsTerms({ pointsPerSpend, pointsEarned, pointValueRupiah, minRedeemPoints })

// 1000 / 3 rounds to a step of 333. In the last row '-5' is raised to 1 and '9.5' is cut to 9; 1 /
// 9 would round to 0, so the step is held at 1. A minimum of '0' stays, whereas '-1' falls back to
// 100.
test.each([
  [['1000', '3', '5', '0'], { pointsPerSpend: 1000, pointsEarned: 3, memberPointSpendStep: 333, minRedeemPoints: 0 }],
  [['0', '', '', ''], { pointsPerSpend: 200, pointsEarned: 1, pointValue: 1, minRedeemPoints: 100 }],
  [['-5', '9.5', '1', '-1'], { pointsPerSpend: 1, pointsEarned: 9, pointsSpendThreshold: 1, minRedeemPoints: 100 }],
])('the typed points rule %j is saved as %j', (typed, saved) => {
  expect(pointsSettings(terms(...typed))).toMatchObject(saved)
})

test('the simulation takes an example that earns something', () => {
  expect(simulationSentence(terms())).toBe(
    'Belanja Rp 200 dapat 1 poin (belanja Rp 10.000 dapat 50 poin ≈ Rp 50). 1 poin = Rp 1 potongan. Minimal tukar 100 poin (= potongan Rp 100).',
  )
  // From 50,000 on, the example is twice the spend: 100,000 earns 2,000 points, worth 4,000 at 2
  // each. Below that it is a fixed 10,000.
  expect(simulationSentence(terms('50000', '1000', '2', '0'))).toBe(
    'Belanja Rp 50.000 dapat 1.000 poin (belanja Rp 100.000 dapat 2.000 poin ≈ Rp 4.000). 1 poin = Rp 2 potongan. Tanpa batas minimal penukaran poin.',
  )
})

test('rules given by an embedder keep what they leave out', () => {
  const current = resolvePointsRules({ pointsPerSpend: 1000, pointValue: 7, minRedeemPoints: 20 })
  // The new threshold of 500 also becomes `pointsPerSpend`, since no earning rule is given. The
  // point value of 7 and the minimum of 20 must survive the way through the stored settings and
  // back.
  expect(resolvePointsRules(changePointsRules(current, { spendThreshold: 500, isEnabled: false }))).toEqual({
    ...current,
    pointsPerSpend: 500,
    spendThreshold: 500,
    isEnabled: false,
  })
})
