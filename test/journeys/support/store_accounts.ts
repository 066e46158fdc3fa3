/*
 * Opens further stores for a journey, either straight through the backend's API or through the
 * signup screens of a till. Both ways need a one-time code, which is read back from the test
 * backend once it has been asked for.
 */
import type { Page } from 'playwright-core'
import { asRecord } from '../../../backend/http/json.js'
import type { JourneyBackend } from './backend.js'

export async function codeSentTo({ primary }: JourneyBackend, recipient: string): Promise<unknown> {
  return asRecord(await primary.handle(`GET /__test/otp?to=${recipient}`)).code
}

/**
 * The challenge from the first request goes back together with the code, so the order is fixed:
 * ask, read the code, verify. Answers the id of the new store.
 */
export async function addStore(backend: JourneyBackend, whatsapp: string, pin: string): Promise<string> {
  const ask = async (path: string, body: object) =>
    asRecord((await backend.primary.anon.send(`POST ${path}`, body)).body)
  const { challenge } = await ask('/api/send-otp', { whatsapp })
  const otp = await codeSentTo(backend, whatsapp)
  return String(
    asRecord((await ask('/api/verify-otp', { challenge, otp, pin, storeName: 'Toko Lain' })).license).store_id,
  )
}

interface Newcomer {
  email: string
  storeName: string
  phone: string
  pin: string
}

/** At the store login of a new device, with the code that the backend prints. */
export async function signUp(till: Page, backend: JourneyBackend, newcomer: Newcomer): Promise<void> {
  await till.getByText('Daftar Sekarang').click()
  await till.click('#btn-google-signup')
  await till.fill('[name=email]', newcomer.email)
  // This code is looked up under `Google`, not under the newcomer's email.
  await till.fill('[name=code]', String(await codeSentTo(backend, 'Google')))
  await till.getByText('Lanjutkan').click()

  // The second form belongs to the email just confirmed, so it is filled only once the page shows
  // that email.
  await till.locator('#google-signup-email-display', { hasText: newcomer.email }).waitFor()
  await till.fill('#google-signup-store-name', newcomer.storeName)
  await till.fill('#google-signup-store-wa', newcomer.phone)
  await till.fill('#google-signup-store-pin', newcomer.pin)
  await till.click('#btn-google-complete-signup')
  await till.locator('#modal-activation-lock').waitFor({ state: 'hidden' })
}
