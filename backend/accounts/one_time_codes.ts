import { randomInt, randomUUID } from 'node:crypto'
import { sameSecret } from './pins.js'
import type { Contact } from './store_accounts.js'

export type CodePurpose =
  { action: 'REGISTER'; contact: Contact } | { action: 'RESET_PIN'; storeId: string } | { action: 'GOOGLE_SIGN_IN' }

interface SentCode {
  code: string
  purpose: CodePurpose
  expiresAt: number
  attemptsLeft: number
}

const LIFETIME_MS = 5 * 60_000
const ATTEMPTS = 5

/** Codes that wait to be typed in. What a code is good for is settled when it is sent, not when it comes back. */
export class OneTimeCodes {
  private readonly sent = new Map<string, SentCode>()

  constructor(
    private readonly deliver: (recipient: string, code: string) => void,
    private readonly newCode = randomCode,
  ) {}

  send(recipient: string, purpose: CodePurpose): { challenge: string; expiresAt: number } {
    const challenge = randomUUID()
    const code = this.newCode()
    const expiresAt = Date.now() + LIFETIME_MS
    this.sent.set(challenge, { code, purpose, expiresAt, attemptsLeft: ATTEMPTS })
    this.deliver(recipient, code)
    return { challenge, expiresAt }
  }

  /** Answers the purpose of a code that was typed in right and in time; it works once. */
  redeem(challenge: string, entered: string): CodePurpose | undefined {
    const sent = this.sent.get(challenge)
    if (!sent) return undefined
    sent.attemptsLeft -= 1
    const isRight = sameSecret(entered, sent.code) && Date.now() < sent.expiresAt
    if (isRight || sent.attemptsLeft === 0) this.sent.delete(challenge)
    return isRight ? sent.purpose : undefined
  }
}

function randomCode(): string {
  return String(randomInt(1_000_000)).padStart(6, '0')
}
