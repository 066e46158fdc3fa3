import { vi } from 'vitest'
import type { EmployeeRecord } from '../../src/domain/index.js'
import { click, element, fill } from './user.js'

/** Fills the open sign-in and submits it; answers when it is accepted or refused. A locked list keeps its NIK. */
export async function signInAs({ nik, pin }: Pick<EmployeeRecord, 'nik' | 'pin'>): Promise<void> {
  if (!element('login-employee-nik').matches(':disabled')) fill('login-employee-nik', nik)
  fill('login-employee-pin', pin)
  await submitSignIn()
}

export async function submitSignIn(): Promise<void> {
  click('btn-employee-login-submit')
  await vi.waitFor(() => element('#btn-employee-login-submit:not([aria-busy])'), { timeout: 60_000, interval: 10 })
}
