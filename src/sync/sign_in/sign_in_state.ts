import type { NewStore } from './sign_in_rules.js'

/** What the web API gave with a code; it goes back with it. */
export interface Challenge {
  challenge: string
  expiresAt: number
}

export interface PendingSignup extends NewStore, Challenge {
  email?: string
}

export type ResetChannel = 'email' | 'whatsapp'

export interface PendingPinReset extends Challenge {
  phone: string
  email?: string
  channel?: ResetChannel
}

export interface PendingGoogleSignup {
  regToken: string
  email: string
  name?: string | undefined
}

interface SignInState {
  pendingSignup: PendingSignup | null
  pendingForgotPin: PendingPinReset | null
  pendingGoogleSignup: PendingGoogleSignup | null
  forgotPinChannel: ResetChannel
}

/** The steps that are half done. They hold a PIN, so they are never stored: a reload starts over. */
export const signInState: SignInState = {
  pendingSignup: null,
  pendingForgotPin: null,
  pendingGoogleSignup: null,
  forgotPinChannel: 'email',
}

export function hasPendingGoogleSignup(): boolean {
  return Boolean(signInState.pendingGoogleSignup?.regToken)
}
