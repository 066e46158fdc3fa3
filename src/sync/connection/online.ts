/** A platform that doesn't say counts as online. */
export function isOnline(): boolean {
  return globalThis.navigator?.onLine !== false
}
