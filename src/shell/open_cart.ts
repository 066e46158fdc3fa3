import { lookup } from '../globals.js'

/** Whether a sale has been begun at this till. */
export function hasOpenCart(): boolean {
  return Boolean(lookup('posStore')?.items.length || lookup('pos')?.cart.length)
}
