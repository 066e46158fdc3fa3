/*
 * Takes a browser through a Google sign-in and back to the page that asked for it. The start shows
 * a form, the posted form is checked against a one-time code, and the browser is then redirected
 * with one of two query parameters. A known store gets a short-lived ticket, which the page
 * exchanges for a session; an unknown address gets a signed registration token, with which the
 * page completes a sign-up. Tickets are held in the memory of this process, while a registration
 * token carries its own data.
 */
import { randomUUID } from 'node:crypto'
import { jwtVerify, SignJWT } from 'jose'
import type { Endpoint } from '../database/endpoint.js'
import { type Reply, redirect } from '../http/http.js'
import { asText } from '../http/json.js'
import { isOnThisMachine } from '../http/this_machine.js'
import { googleAccountPage } from './google_account_page.js'
import type { OneTimeCodes } from './one_time_codes.js'
import { isPhone, toInternationalPhone } from './phone.js'
import { isValidPin } from './pins.js'
import { openSession } from './sessions.js'
import type { StoreAccount, StoreAccounts } from './store_accounts.js'
import { accountReply, alreadyRegistered, failure } from './web_replies.js'

export interface GoogleAccount {
  email: string
  name: string
  /**
   * When set, comeBack goes straight to this store and skips the lookup by e-mail.
   */
  storeId?: string
}

type Body = Record<string, unknown>

const TICKET_LIFETIME_MS = 60_000
/**
 * Signing uses the issuer and checking uses the whole object, so a token signed with the same
 * secret under another issuer is not accepted as a registration.
 */
const REGISTRATION = { issuer: 'google-sign-up', algorithms: ['HS256'] }

/** Stands in for Google: whoever reads the terminal of this server may be any account. */
export class GoogleSignIn {
  /** When set, a sign-in comes back with this account at once. */
  account: GoogleAccount | undefined
  /**
   * From ticket to store id. A restart of the server voids the tickets that are still open.
   */
  private readonly tickets = new Map<string, string>()

  constructor(
    private readonly primary: Endpoint,
    private readonly accounts: StoreAccounts,
    private readonly codes: OneTimeCodes,
    private readonly secret: Uint8Array,
  ) {}

  async start(query: URLSearchParams, refused?: URLSearchParams): Promise<Reply> {
    const page = returnAddress(query)
    if (!page) return failure(400, 'Alamat kembali tidak dikenal.')
    if (this.account) return this.comeBack(page, this.account)
    // Every showing of the form sends a fresh code with its own challenge, also after a refused
    // attempt.
    return googleAccountPage(this.codes.send('Google', { action: 'GOOGLE_SIGN_IN' }).challenge, refused)
  }

  async chooseAccount(query: URLSearchParams, form: URLSearchParams): Promise<Reply> {
    const page = returnAddress(query)
    const email = asText(form.get('email'))
    // Redeeming comes before the other checks, so a right code is spent even if the e-mail is
    // missing. A code sent for a registration or a PIN reset has another action and does not sign
    // anyone in here.
    const purpose = this.codes.redeem(asText(form.get('challenge')), asText(form.get('code')))
    if (!page || !email || purpose?.action !== 'GOOGLE_SIGN_IN') return this.start(query, form)
    return this.comeBack(page, { email, name: asText(form.get('name')) })
  }

  async exchange(body: Body): Promise<Reply> {
    const ticket = asText(body.ticket)
    // An unknown or expired ticket finds no account and ends in the 400 reply.
    const [account] = await this.accounts.find(this.tickets.get(ticket) ?? '')
    this.tickets.delete(ticket)
    return account ? this.signIn(account, body) : failure(400, 'Tiket masuk Google sudah tidak berlaku.')
  }

  async signUp(body: Body): Promise<Reply> {
    // The address comes from the signed token and not from the body, so the caller cannot swap it
    // at this step.
    const email = await this.registeredEmail(asText(body.regToken))
    if (!email) return failure(400, 'Sesi Google sudah berakhir. Silakan daftar dengan Google sekali lagi.')
    const name = asText(body.storeName)
    const phone = toInternationalPhone(asText(body.whatsapp))
    const pin = asText(body.pin)
    if (!name || !isPhone(phone) || !isValidPin(pin)) {
      return failure(400, 'Nama toko, nomor WhatsApp dan PIN wajib diisi.')
    }
    const account = await this.accounts.create({ name, phone, email, pin })
    if (account) return this.signIn(account, body)
    // The account was refused because the phone or the address is taken; this second lookup finds
    // the store to name in the 409 reply.
    const [registered] = await this.accounts.findByContact({ phone, email })
    return alreadyRegistered(registered)
  }

  private async signIn(account: StoreAccount, body: Body): Promise<Reply> {
    return accountReply(account, { auth: await openSession(this.primary, account.store_id, asText(body.deviceId)) })
  }

  private async comeBack(page: URL, { email, name, storeId }: GoogleAccount): Promise<Reply> {
    const store = storeId || (await this.accounts.findByContact({ phone: '', email }))[0]?.store_id
    if (store) page.searchParams.set('google_ticket', this.newTicket(store))
    else page.searchParams.set('google_reg', await this.registrationToken(email, name))
    return redirect(page)
  }

  private newTicket(storeId: string): string {
    const ticket = randomUUID()
    this.tickets.set(ticket, storeId)
    // The timer is unreferenced so that a pending ticket does not keep the process from exiting.
    // For a ticket already exchanged it deletes nothing.
    setTimeout(() => this.tickets.delete(ticket), TICKET_LIFETIME_MS).unref()
    return ticket
  }

  /** The page reads the profile from the first part of the token, so it travels in the header. */
  private registrationToken(email: string, name: string): Promise<string> {
    return new SignJWT()
      .setProtectedHeader({ alg: 'HS256', email, name })
      .setIssuer(REGISTRATION.issuer)
      .setExpirationTime('1h')
      .sign(this.secret)
  }

  private async registeredEmail(token: string): Promise<string> {
    // A bad signature, another issuer or a token older than its hour makes the check reject; the
    // catch turns this into no result, so signUp can answer with a message instead of an
    // exception.
    const verified = await jwtVerify(token, this.secret, REGISTRATION).catch(() => undefined)
    return asText(verified?.protectedHeader.email)
  }
}

/** Only pages on this machine may be handed a ticket. */
function returnAddress(query: URLSearchParams): URL | undefined {
  const origin = query.get('origin') ?? ''
  if (!isOnThisMachine(origin)) return undefined
  const page = new URL(origin)
  // Assigning the path leaves the checked host and port as they are. A question mark in it is
  // encoded and does not start a query.
  page.pathname = query.get('return_path') ?? '/'
  return page
}
