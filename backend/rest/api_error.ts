/*
 * Turns failures into replies of one shape: code, message, details and hint. An ApiError brings
 * its own status, a database error gets one from its SQLSTATE and the caller's role, and anything
 * else is thrown again.
 */
import { protocol } from '@electric-sql/pglite'
import type { Role } from '../accounts/tokens.js'
import { json, type Reply } from '../http/http.js'

/** A refusal whose code and wording the clients read. */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}

export function refusal(error: unknown, role: Role): Reply {
  if (error instanceof ApiError) return errorReply(error.status, error.code, error.message)
  if (error instanceof protocol.messages.DatabaseError && error.code) {
    return errorReply(statusOf(error.code, role), error.code, error.message)
  }
  throw error
}

export function permissionDenied(role: Role, kind: string, name: string): ApiError {
  return new ApiError(statusOf('42501', role), '42501', `permission denied for ${kind} ${name}`)
}

function errorReply(status: number, code: string, message: string): Reply {
  return json(status, { code, message, details: null, hint: null })
}

function statusOf(code: string, role: Role): number {
  if (code === '42501') return role === 'anon' ? 401 : 403
  if (code === '23505') return 409
  // The first two characters of an SQLSTATE name its class: 22P02 (malformed input) gives 400,
  // while 40001 (a serialization failure) gives 500.
  const callersFault = /^(21|22|23|42)/.test(code)
  return callersFault ? 400 : 500
}
