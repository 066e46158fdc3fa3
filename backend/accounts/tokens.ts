import { errors, jwtVerify, SignJWT } from 'jose'
import { ApiError } from '../rest/api_error.js'

export type Role = 'anon' | 'store' | 'vendor'

export interface Caller {
  role: Role
  storeId: string
  deviceId?: string
  /** In milliseconds. */
  issuedAt?: number
}

export interface Token {
  token: string
  token_expires_at: number
}

const ROLES: readonly unknown[] = ['anon', 'store', 'vendor'] satisfies Role[]
// Clients renew before every request once less than three days remain.
const LIFETIME_SECONDS = 30 * 86_400

/** Signs and checks the tokens of one endpoint; those of the other one carry another issuer and are refused. */
export class TokenIssuer {
  /** In milliseconds. */
  private validFrom = 0

  constructor(
    private readonly issuer: string,
    private readonly secret: Uint8Array,
  ) {}

  anonKey(): Promise<string> {
    return this.sign(new SignJWT({ role: 'anon' }))
  }

  async issue(role: Role, claims: { store_id?: string; device_id?: string } = {}): Promise<Token> {
    const expiresAt = Math.floor(Date.now() / 1000) + LIFETIME_SECONDS
    // With fractions: a sign-in right after a change of the PIN is newer than it.
    const issued = new SignJWT({ role, ...claims }).setIssuedAt(Date.now() / 1000)
    const token = await this.sign(issued.setExpirationTime(expiresAt))
    return { token, token_expires_at: expiresAt }
  }

  /** Refuses every token that was issued until now. The anonymous key, which names nobody, stays good. */
  revokeIssued(): void {
    this.validFrom = Date.now()
  }

  async verify(token: string): Promise<Caller> {
    const { role, store_id: storeId = '', device_id: deviceId = '', iat = 0 } = await this.read(token)
    if (!isRole(role) || typeof storeId !== 'string' || typeof deviceId !== 'string') throw invalidToken()
    const issuedAt = Math.round(iat * 1000)
    if (role !== 'anon' && issuedAt < this.validFrom) throw invalidToken()
    return { role, storeId, deviceId, issuedAt }
  }

  private async read(token: string) {
    try {
      const { payload } = await jwtVerify(token, this.secret, { issuer: this.issuer, algorithms: ['HS256'] })
      return payload
    } catch (error) {
      throw error instanceof errors.JWTExpired ? new ApiError(401, 'PGRST301', 'JWT expired') : invalidToken()
    }
  }

  private sign(token: SignJWT): Promise<string> {
    return token.setProtectedHeader({ alg: 'HS256' }).setIssuer(this.issuer).sign(this.secret)
  }
}

function isRole(value: unknown): value is Role {
  return ROLES.includes(value)
}

export function invalidToken(): ApiError {
  return new ApiError(401, 'PGRST301', 'JWT invalid')
}
