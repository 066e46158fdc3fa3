import { cashierGlobals } from '../cashier/globals.js'
import { publish } from '../globals.js'
import { layoutGlobals } from '../layout/globals.js'
import { mountModalsToDom } from '../layout/modal_mount.js'
import { printingGlobals } from '../printing/globals.js'
import { staffGlobals } from '../staff/globals.js'
import { syncGlobals } from '../sync/globals.js'

declare module '../globals.js' {
  interface GlobalKeys {
    mountModalsToDom: typeof mountModalsToDom
  }
}

/** The names that the till has from its start; the back office adds its own. */
export function publishTillGlobals(): void {
  publish('page', syncGlobals)
  publish('page', printingGlobals)
  publish('page', staffGlobals)
  publish('page', cashierGlobals)
  publish('page', layoutGlobals)
  publish('page', { mountModalsToDom })
}
