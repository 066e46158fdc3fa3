/*
 * Pins down how a member is registered, changed and read from a stored row. The clock is frozen
 * before each test, so ids, dates and timestamps can be compared with fixed values. MemberModel is
 * driven through its methods, one test carrying a running balance from step to step;
 * normalizeMemberRecord is given raw rows and its whole result compared.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { MemberModel, normalizeMemberRecord } from './member.js'

const NOW = '2026-07-05T08:15:30.120Z'

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime(NOW)
})

afterEach(() => {
  vi.useRealTimers()
})

describe('MemberModel', () => {
  test('registers a member, with its keys in their fixed order', () => {
    const member = new MemberModel({ storeId: 'STR-7K2Q', name: ' Budi ', phone: '+62 812-3456', points: 50 })
    // Compared as entries because toEqual on two objects ignores the order of their keys.
    expect(Object.entries(member.toJSON())).toEqual(
      Object.entries({
        id: 'MBR-STR-7K2Q-628123456',
        storeId: 'STR-7K2Q',
        name: 'Budi',
        phone: '628123456',
        points: 50,
        tier: 'REGULER',
        totalSpend: 0,
        totalTransactions: 0,
        address: '',
        notes: '',
        isActive: true,
        registeredAt: '2026-07-05',
        createdAt: NOW,
        updatedAt: NOW,
      }),
    )
  })

  test('makes an id of its own where there is no phone number', () => {
    expect(new MemberModel().id).toMatch(/^MBR-K1-20260705-[0-9A-F]{8}$/)
  })

  test('the tier follows the total spend', () => {
    const member = new MemberModel({ tier: 'VIP' })
    const tierAfter = (amount: number) => {
      member.addSpend(amount)
      return member.tier
    }
    expect(member.tier).toBe('VIP')
    // The amounts add up: 499_999, then 500_000, 2_000_000, 4_999_999 and 5_000_000, so each limit
    // is met exactly. The negative amount and NaN add nothing. The given tier VIP is lost at the
    // first spend.
    expect([499_999, 1, 1_500_000, 2_999_999, 1, -5_000_000, Number.NaN].map(tierAfter)).toEqual([
      'REGULER',
      'SILVER',
      'GOLD',
      'GOLD',
      'PLATINUM',
      'PLATINUM',
      'PLATINUM',
    ])
    expect(member.totalSpend).toBe(5_000_000)
  })

  test('points are whole and never fall below zero', () => {
    // The balance runs 99, 99 (refused), 101, 101, 91, 0: fractions are cut off, and a negative
    // amount adds nothing.
    const member = new MemberModel({ points: 99 })
    expect(member.deductPoints(100)).toBe(false)
    expect(member.addPoints(2.7)).toBe(101)
    expect(member.addPoints(-5)).toBe(101)
    expect(member.deductPoints(10.9)).toBe(true)
    expect(member.deductPoints(91)).toBe(true)
    expect(member.points).toBe(0)
  })

  // The second case has the two spellings disagree: isActive wins over is_active.
  test.each([
    [{ is_active: false }, false],
    [{ isActive: false, is_active: true }, false],
    [{}, true],
  ])('%j is active: %s', (input, isActive) => {
    expect(new MemberModel(input).isActive).toBe(isActive)
  })
})

describe('normalizeMemberRecord', () => {
  test('reads a backend row', () => {
    const row = {
      id: ' MBR-1 ',
      name: ' ',
      phone: '0812-3456',
      email: ' ',
      points: '-3',
      total_spent: '600000',
      total_transactions: 3.9,
      address: ' Jl. Melati 5 ',
      is_active: false,
      created_at: NOW,
      cloudSynced: true,
    }
    // The phone stays as typed, where the model would keep its digits alone. toEqual takes an
    // undefined field for a missing one, so the blank email needs no entry here.
    expect(normalizeMemberRecord(row, 'str-7k2q')).toEqual({
      id: 'MBR-1',
      storeId: 'STR-7K2Q',
      name: 'Member',
      phone: '0812-3456',
      points: 0,
      tier: 'SILVER',
      totalSpend: 600_000,
      totalTransactions: 3,
      address: ' Jl. Melati 5 ',
      isActive: false,
      registeredAt: '2026-07-05',
      createdAt: NOW,
      updatedAt: NOW,
      cloudSynced: true,
    })
  })

  // VIP isn't a known tier, so the spend of 2_000_000 decides.
  test.each([
    [{ tier: ' gold ' }, 'GOLD'],
    [{ tier: 'VIP', totalSpend: 2_000_000 }, 'GOLD'],
    [{}, 'REGULER'],
  ])('%j has the tier %s', (row, tier) => {
    expect(normalizeMemberRecord(row).tier).toBe(tier)
  })
})

test('a member who registered in the small hours has the local day, not that of UTC', () => {
  // Half past eleven at night in UTC is already the next day in the shop's time zone, which is
  // ahead of it.
  const row = { created_at: '2026-07-04T23:30:00.000Z' }
  expect([normalizeMemberRecord(row).registeredAt, new MemberModel(row).registeredAt]).toEqual([
    '2026-07-05',
    '2026-07-05',
  ])
})
