import { callGlobal } from '../../globals.js'
import { toast } from './toast.js'

/** The cashier's eyes are on the goods, so a refusal is heard too. */
export function refuseAloud(text: string): void {
  toast(text, 'warning')
  callGlobal('playWarningSfx')
}
