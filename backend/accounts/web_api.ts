/*
 * Routes the web requests by method and path and carries out the one-time-code flows itself,
 * leaving the Google ones to GoogleSignIn. A flow takes two requests: the first sends a code and
 * answers its challenge, the second brings both back with the new details. What the code was sent
 * for is kept with it on the server, so the second request cannot change the contact or the store.
 * Refusals that these flows foresee are replies, not exceptions.
 */
import { json, type Reply, type Request } from '../http/http.js'
import { asRecord, asText, parseJson } from '../http/json.js'
import type { GoogleSignIn } from './google_sign_in.js'
import type { CodePurpose, OneTimeCodes } from './one_time_codes.js'
import { isPhone, toInternationalPhone } from './phone.js'
import { isValidPin } from './pins.js'
import type { Contact, StoreAccounts } from './store_accounts.js'
import { accountReply, alreadyRegistered, failure } from './web_replies.js'

type Body = Record<string, unknown>

// Without control characters: the address is printed in the terminal.
const EMAIL = /^[^@\s\p{C}]+@[^@\s\p{C}]+\.[^@\s\p{C}]+$/u

/** The product's web API: sign-up, forgotten PINs and Google sign-in, before a store has any token. */
export class WebApi {
  constructor(
    private readonly accounts: StoreAccounts,
    private readonly codes: OneTimeCodes,
    private readonly google: GoogleSignIn,
  ) {}

  async answer(request: Request): Promise<Reply> {
    const body = asRecord(parseJson(request.body))
    switch (`${request.method} ${request.path}`) {
      case 'POST /api/send-otp':
        return this.sendCode(body)
      case 'POST /api/verify-otp':
        return this.signUp(body)
      case 'POST /api/reset-pin':
        return this.resetPin(body)
      case 'GET /api/auth/google/config':
        return json(200, { enabled: true })
      case 'GET /api/auth/google/start':
        return this.google.start(request.query)
      case 'POST /api/auth/google/start':
        // The sign-in form posts URL-encoded fields, so the raw body is read again here instead of
        // the JSON record.
        return this.google.chooseAccount(request.query, new URLSearchParams(request.body))
      case 'POST /api/auth/google/exchange':
        return this.google.exchange(body)
      case 'POST /api/auth/google/complete-signup':
        return this.google.signUp(body)
      default:
        return failure(404, 'Alamat tidak dikenal.')
    }
  }

  private async sendCode(body: Body): Promise<Reply> {
    // Brought to the form in which contacts are compared: "0812-3456" becomes "628123456".
    const phone = toInternationalPhone(asText(body.whatsapp) || asText(body.phone))
    const email = asText(body.email).toLowerCase()
    // A phone that is given must be valid even when an e-mail comes with it; "0812345" becomes
    // "62812345", one digit short of the nine required. Text without digits counts as no phone,
    // and then the e-mail is needed.
    if (phone ? !isPhone(phone) : !email) return failure(400, 'Nomor WhatsApp tidak valid.')
    if (email && !EMAIL.test(email)) return failure(400, 'Alamat email tidak valid.')
    // Any action other than RESET_PIN is taken as a sign-up.
    return body.action === 'RESET_PIN'
      ? this.sendResetCode({ phone, email }, asText(body.storeName))
      : this.sendSignUpCode({ phone, email })
  }

  private async sendSignUpCode(contact: Contact): Promise<Reply> {
    // This lookup spares a code that could not be used. StoreAccounts.create checks again, because
    // the contact may be taken before the code comes back.
    const [account] = await this.accounts.findByContact(contact)
    return account ? alreadyRegistered(account) : this.sendTo(contact, { action: 'REGISTER', contact })
  }

  /** Of several stores with one number the name tells which is meant. */
  private async sendResetCode({ phone, email }: Contact, storeName: string): Promise<Reply> {
    // findByContact accepts a match on either field, so with a phone the e-mail is left out here
    // and only narrows the result below.
    const found = await this.accounts.findByContact(phone ? { phone, email: '' } : { phone, email })
    // Whoever knows a store's number could otherwise have its code sent to an address of their own.
    const reachable = found.filter(({ owner_email }) => !email || owner_email?.toLowerCase() === email)
    // The name must match exactly. If "Toko A" and "Toko B" share a number, "Toko A" selects one,
    // while "toko a" matches neither and both stay in question. A lone store is found whatever
    // name is given.
    const named = reachable.filter(({ store_name }) => store_name === storeName)
    const [account, another] = named.length > 0 ? named : reachable
    if (!account) return failure(404, 'Nomor WhatsApp atau email ini belum terdaftar.', { code: 'NOT_REGISTERED' })
    if (another) {
      return failure(400, 'Nomor WhatsApp ini dipakai lebih dari satu toko. Gunakan email toko atau hubungi bantuan.')
    }
    return this.sendTo({ phone, email }, { action: 'RESET_PIN', storeId: account.store_id })
  }

  /**
   * With both an e-mail and a phone the code goes to the e-mail, and the message and the two sent
   * flags follow the same choice. The caller needs the challenge from this reply to redeem the
   * code.
   */
  private sendTo({ phone, email }: Contact, purpose: CodePurpose): Reply {
    return json(200, {
      success: true,
      message: email ? `Kode OTP dikirim ke email ${email}.` : `Kode OTP dikirim ke WhatsApp +${phone}.`,
      ...this.codes.send(email || phone, purpose),
      ...(phone && { phone }),
      ...(email && { email }),
      waSent: !email,
      emailSent: Boolean(email),
    })
  }

  private async signUp(body: Body): Promise<Reply> {
    const name = asText(body.storeName)
    const pin = asText(body.pin)
    // Checked before redeeming, so a missing name or a malformed PIN costs no attempt at the code.
    if (!name || !isValidPin(pin)) return failure(400, 'Nama toko dan PIN wajib diisi.')
    const purpose = this.codes.redeem(asText(body.challenge), asText(body.otp))
    if (purpose?.action !== 'REGISTER') return wrongCode()
    // The code is already spent here: if the contact was taken in the meantime, another try needs
    // a new one.
    const account = await this.accounts.create({ ...purpose.contact, name, pin })
    return account ? accountReply(account) : failure(400, 'Nomor WhatsApp atau email ini sudah terdaftar.')
  }

  private async resetPin(body: Body): Promise<Reply> {
    const pin = asText(body.newPin)
    if (!isValidPin(pin)) return failure(400, 'PIN baru wajib berupa 4-6 digit angka.')
    const purpose = this.codes.redeem(asText(body.challenge), asText(body.otp))
    if (purpose?.action !== 'RESET_PIN') return wrongCode()
    // No phone and no device are passed: the number of the account stays, and a PIN that differs
    // from the old one ends the sessions on all devices.
    await this.accounts.setPin(purpose.storeId, pin)
    return json(200, { success: true, message: 'PIN berhasil diperbarui! Silakan masuk dengan PIN baru.' })
  }
}

/**
 * One answer for a wrong code, an expired one, an unknown challenge and a code sent for another
 * purpose.
 */
function wrongCode(): Reply {
  return failure(400, 'Kode OTP tidak valid atau sudah kadaluarsa.')
}
