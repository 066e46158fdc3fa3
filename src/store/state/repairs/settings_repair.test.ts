/*
 * Feeds stored settings, and in the last test an account, to repairSettings and compares only the
 * fields that each case is about. The cases cover older field names, zeros and leftover demo
 * values.
 */
import { expect, it } from 'vitest'
import { normalizeStoreAccountRecord, type PlainRecord } from '../../../domain/index.js'
import { repairSettings } from './settings_repair.js'

/**
 * One value under three names, which must agree after the repair.
 */
const pointValues = (value: number) => ({ memberPointRedeemValue: value, pointValue: value, pointValueRupiah: value })
const spendSteps = (step: number) => ({ memberPointSpendStep: step, pointsSpendThreshold: step, pointsPerSpend: step })

// A stored taxPercent of 0 is a real choice and beats tax_rate 11. A pointsPerSpend of 0 counts as
// unset, so pointsEarned 0 becomes 1; beside a pointsPerSpend of 100 the same 0 is kept.
it.each<[PlainRecord, PlainRecord]>([
  [{}, { taxPercent: 0, paperWidth: '58mm', ...spendSteps(200), pointsEarned: 1, ...pointValues(1) }],
  [{ taxRate: 11 }, { taxPercent: 11 }],
  [{ tax_rate: 11, taxPercent: 0 }, { taxPercent: 0 }],
  [{ pointsSpendThreshold: 500 }, { ...spendSteps(500), pointsEarned: 1 }],
  [
    { memberPointSpendStep: 500, pointsPerSpend: 0, pointsEarned: 0 },
    { ...spendSteps(500), pointsEarned: 1 },
  ],
  [
    { pointsPerSpend: 100, pointsEarned: 0 },
    { pointsPerSpend: 100, pointsEarned: 0 },
  ],
  [{ pointValue: 50 }, pointValues(50)],
  [{ pointValueRupiah: 0, memberPointRedeemValue: 0, pointValue: 50 }, pointValues(50)],
  [{ minPointsRedeem: 20 }, { minRedeemPoints: 20 }],
  [
    { storeName: 'Toko Demo Velmoran', qrisMerchantName: 'Toko Demo Velmoran' },
    { storeName: '', qrisMerchantName: '' },
  ],
  [
    { storeTagline: 'Pusat Aneka Camilan', store_address: 'Jl. Melati 3' },
    { storeTagline: '', storeAddress: 'Jl. Melati 3' },
  ],
])('%j becomes %j', (stored, expected) => {
  expect(repairSettings(stored, null)).toMatchObject(expected)
})

// STR-001 is a dummy id, so TOKO9 stays, yet the account still supplies the missing store name.
it.each([
  ['TOKO1', { storeId: 'TOKO1', storeName: 'Toko Sari' }],
  ['STR-001', { storeId: 'TOKO9', storeName: 'Toko Sari' }],
])('takes up the store that the device is signed in to as %s', (storeId, expected) => {
  const account = normalizeStoreAccountRecord({ storeId, clientName: 'Toko Sari' })
  expect(repairSettings({ storeId: 'TOKO9' }, account)).toMatchObject(expected)
})
