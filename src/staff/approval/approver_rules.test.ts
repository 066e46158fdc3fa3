/*
 * Runs approval attempts through the same two steps: judgeApproval finds whose PIN it is, then
 * permit asks whether that person may do the action. The rows cover chosen and unnamed officials,
 * actions for owners only, and the store's PIN in place of an owner's.
 */
import { expect, test } from 'vitest'
import { cashier, owner, storeHead } from '../../../test/support/samples.js'
import type { EmployeeRecord } from '../../domain/index.js'
import type { ActionCode } from '../../shell/rights.js'
import { judgeApproval, officialsFor, permit } from './approver_rules.js'

/**
 * Handed in as the only fallback PIN. It counts just where the owner has no PIN, or where no
 * active owner is known.
 */
const STORE_PIN = '909090'
const STAFF = [owner, cashier, storeHead]
/**
 * Eko is a second official with a PIN of his own, to tell the chosen person from the one who
 * typed.
 */
const secondHead = { ...storeHead, nik: '1003', name: 'Eko', pin: '3333' }

// The answer is the approver's name or else the refusal. "AUTO" is no employee's nik, so the PIN
// alone must tell who it is. With Dewi chosen and 3333 typed, Eko approves, because for VOID_ITEM
// any active official's PIN counts. The last row has no owner at all, so the name "Owner Toko"
// comes from a record that is made on the spot.
test.each<[string, ActionCode, nik: string, pin: string, EmployeeRecord[], answer: string]>([
  ['no PIN', 'VOID_ITEM', owner.nik, '', STAFF, 'Harap masukkan PIN Pejabat Toko!'],
  ["another official's PIN under a chosen name", 'VOID_ITEM', storeHead.nik, '3333', [...STAFF, secondHead], 'Eko'],
  [
    'a dismissed official',
    'VOID_ITEM',
    'AUTO',
    '3333',
    [{ ...secondHead, isActive: false }],
    'PIN Pejabat Toko (OWNER/KEPALA TOKO) tidak cocok!',
  ],
  ['a cashier with the right, unnamed', 'KASBON', 'AUTO', cashier.pin, [{ ...cashier, canKasbon: true }], 'Sari'],
  [
    'a head without the right',
    'KASBON',
    'AUTO',
    storeHead.pin,
    [{ ...storeHead, canKasbon: false }],
    'User Dewi (KEPALA TOKO) tidak memiliki izin untuk aksi ini!',
  ],
  [
    "a head's PIN under the owner's name",
    'MANAGE_EMPLOYEES',
    owner.nik,
    storeHead.pin,
    STAFF,
    'PIN OWNER salah! Aksi ini khusus otorisasi OWNER.',
  ],
  [
    "a head's PIN for the owner's action",
    'MANAGE_EMPLOYEES',
    'AUTO',
    storeHead.pin,
    STAFF,
    'PIN OWNER tidak cocok! Aksi ini khusus otorisasi OWNER.',
  ],
  [
    'a head who manages the staff',
    'MANAGE_EMPLOYEES',
    'AUTO',
    storeHead.pin,
    [{ ...storeHead, canManageEmployees: true }],
    'Dewi',
  ],
  [
    'the store PIN, when the owner has their own',
    'CASH_DROP',
    'AUTO',
    STORE_PIN,
    STAFF,
    'PIN Pejabat Toko (OWNER/KEPALA TOKO) tidak cocok!',
  ],
  [
    'the store PIN, when the owner has none',
    'CASH_DROP',
    storeHead.nik,
    STORE_PIN,
    [{ ...owner, pin: '' }, storeHead],
    'Budi',
  ],
  ['the store PIN, when there is no owner', 'MANUAL_STOCK_ADJUST', 'AUTO', STORE_PIN, [cashier], 'Owner Toko'],
])('%s', (_case, action, nik, pin, employees, answer) => {
  const staff = { employees, ownerFallbackPins: [STORE_PIN] }
  const { holder, wrongPin } = judgeApproval({ action, nik, pin }, staff)
  // Without a holder there is nobody to ask about rights, so the text for a wrong PIN is the
  // refusal. A known PIN can still be refused by permit, as with the head who lacks KASBON.
  const { approver, refusal } = holder ? permit(holder, action) : { refusal: wrongPin }
  expect(approver?.name ?? refusal).toBe(answer)
})

test("only owners are offered for an owner's action", () => {
  expect(officialsFor('VOID_ITEM', STAFF)).toEqual([owner, storeHead])
  expect(officialsFor('OPEN_OWNER_DASHBOARD', STAFF)).toEqual([owner])
})
