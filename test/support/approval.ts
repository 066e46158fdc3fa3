import { vi } from 'vitest'
import type { EmployeeRecord } from '../../src/domain/index.js'
import { click, element, fill, isVisible, textOf } from './user.js'

/**
 * Waits for the supervisor's dialog, approves with this employee's PIN, and tells what was to be approved.
 * What follows the approval has been started, not awaited: `await expect.poll(…)`.
 */
export async function approveAs({ nik, pin }: Pick<EmployeeRecord, 'nik' | 'pin'>): Promise<string> {
  await vi.waitFor(() => element('#modal-supervisor-auth:not(.hidden)'), { timeout: 60_000, interval: 10 })
  const asked = textOf('auth-action-description')
  const isOffered = document.querySelector(`#auth-supervisor-nik option[value="${nik}"]`) !== null
  fill('auth-supervisor-nik', isOffered ? nik : 'AUTO')
  fill('auth-supervisor-pin', pin)
  click('btn-supervisor-approve')
  await vi.waitFor(() => element('#btn-supervisor-approve:not([aria-busy])'), { timeout: 60_000, interval: 10 })
  if (isVisible('auth-error-msg')) throw new Error(`The approval was refused: ${textOf('auth-error-msg')}`)
  return asked
}
