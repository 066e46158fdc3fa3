import { STORAGE_KEYS, toTrimmedText } from '../../domain/index.js'
import { isNativeApp } from '../../shell/device/device.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'

declare global {
  /** Left by the Android app when it hands the system browser's return back to the page. */
  var __PENDING_GOOGLE_AUTH_QUERY__: string | undefined
}

const RETURN_PARAMETERS = ['google_error', 'google_reg', 'google_ticket']
const SIGN_IN_LASTS_MS = 15 * 60_000

/** The error of a return that this device hasn't asked for, in the user's words. */
export const NOT_ASKED_FOR = 'Masuk dengan Google ini tidak dimulai dari perangkat ini, jadi diabaikan.'

/** To be called before the page leaves: whoever follows a stranger's link must not end in the stranger's store. */
export function expectGoogleReturn(): void {
  writeStorageItem(STORAGE_KEYS.GOOGLE_SIGN_IN_BEGAN, String(Date.now()), isKeptInTab())
}

/** Tells the web API where to send the browser back to. */
export function returnAddressQuery(): Record<string, string> {
  const { origin, pathname } = location
  return { ...(origin.startsWith('http') && { origin }), ...(pathname.startsWith('/') && { return_path: pathname }) }
}

export function hasGoogleReturned(): boolean {
  const query = returnQuery()
  return RETURN_PARAMETERS.some((name) => query.has(name))
}

/** The error, the sign-up token and the ticket. Takes them out of the address, so that a reload doesn't play them again. */
export function takeReturnParameters(): string[] {
  const query = returnQuery()
  Reflect.deleteProperty(globalThis, '__PENDING_GOOGLE_AUTH_QUERY__')
  const values = RETURN_PARAMETERS.map((name) => toTrimmedText(query.get(name)))
  if (!values.some(Boolean)) return []
  const address = new URL(location.href)
  for (const name of RETURN_PARAMETERS) address.searchParams.delete(name)
  history.replaceState(history.state, '', address)
  return isExpected() || values[0] ? values : [NOT_ASKED_FOR]
}

function returnQuery(): URLSearchParams {
  return new URLSearchParams(toTrimmedText(globalThis.__PENDING_GOOGLE_AUTH_QUERY__) || location.search)
}

/** True once for each sign-in. */
function isExpected(): boolean {
  const began = readStorageItem(STORAGE_KEYS.GOOGLE_SIGN_IN_BEGAN, isKeptInTab())
  removeStorageItem(STORAGE_KEYS.GOOGLE_SIGN_IN_BEGAN, isKeptInTab())
  return began !== undefined && Date.now() - Number(began) < SIGN_IN_LASTS_MS
}

/** Android may end the app while the browser is in front, and its tab with it. */
function isKeptInTab(): boolean {
  return !isNativeApp()
}
