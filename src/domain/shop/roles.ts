import { USER_ROLES } from '../base/constants.js'
import { toTrimmedText } from '../base/fields.js'

const OWNER_NIK = '1000'

const ROLE_ALIASES = new Map<string, string>([
  ['COS', USER_ROLES.OWNER],
  ['ACOS', USER_ROLES.KEPALA_TOKO],
  ['CREW', USER_ROLES.KASIR],
])

/** The role under its present name, empty when none is given. The owner's account stays the owner whatever its role says. */
export function normalizeRole(role: unknown, nik?: unknown): string {
  if (toTrimmedText(nik) === OWNER_NIK) return USER_ROLES.OWNER
  const name = toTrimmedText(role).toUpperCase()
  return ROLE_ALIASES.get(name) ?? name
}
