/** Whether an employee is signed in at this till. */
export function isAnyoneSignedIn(): boolean {
  const pos: unknown = Reflect.get(globalThis, 'pos')
  return typeof pos === 'object' && pos !== null && Boolean(Reflect.get(pos, 'currentUser'))
}
