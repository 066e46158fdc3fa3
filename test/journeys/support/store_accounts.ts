import { asRecord } from '../../../backend/json.js'
import type { JourneyBackend } from './backend.js'

export async function codeSentTo({ primary }: JourneyBackend, recipient: string): Promise<unknown> {
  return asRecord(await primary.handle(`GET /__test/otp?to=${recipient}`)).code
}

export async function addStore(backend: JourneyBackend, whatsapp: string, pin: string): Promise<string> {
  const ask = async (path: string, body: object) =>
    asRecord((await backend.primary.anon.send(`POST ${path}`, body)).body)
  const { challenge } = await ask('/api/send-otp', { whatsapp })
  const otp = await codeSentTo(backend, whatsapp)
  return String(
    asRecord((await ask('/api/verify-otp', { challenge, otp, pin, storeName: 'Toko Lain' })).license).store_id,
  )
}
