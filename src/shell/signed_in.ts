import { pos } from '../store/state/pos.js'

/** Whether an employee is signed in at this till. */
export function isAnyoneSignedIn(): boolean {
  return pos.currentUser !== null
}
