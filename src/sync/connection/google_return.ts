import { toTrimmedText } from '../../domain/index.js'

declare global {
  /** Left by the Android app when it hands the system browser's return back to the page. */
  var __PENDING_GOOGLE_AUTH_QUERY__: string | undefined
}

const RETURN_PARAMETERS = ['google_error', 'google_reg', 'google_ticket']

/** Tells the web API where to send the browser back to. */
export function returnAddressQuery(): Record<string, string> {
  const { origin, pathname } = location
  return { ...(origin.startsWith('http') && { origin }), ...(pathname.startsWith('/') && { return_path: pathname }) }
}

/** The error, the sign-up token and the ticket. Takes them out of the address, so that a reload doesn't play them again. */
export function takeReturnParameters(): string[] {
  const handedBack = toTrimmedText(globalThis.__PENDING_GOOGLE_AUTH_QUERY__)
  if (handedBack) Reflect.deleteProperty(globalThis, '__PENDING_GOOGLE_AUTH_QUERY__')
  const query = new URLSearchParams(handedBack || location.search)
  const values = RETURN_PARAMETERS.map((name) => toTrimmedText(query.get(name)))
  if (!values.some(Boolean)) return []
  const address = new URL(location.href)
  for (const name of RETURN_PARAMETERS) address.searchParams.delete(name)
  history.replaceState(history.state, '', address)
  return values
}
