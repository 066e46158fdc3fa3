import { cashierGlobals } from '../cashier/globals.js'
import { catalogGlobals } from '../catalog/globals.js'
import { publish } from '../globals.js'
import { layoutGlobals } from '../layout/globals.js'
import { mountModalsToDom } from '../layout/modal_mount.js'
import { logisticsGlobals } from '../logistics/globals.js'
import { printingGlobals } from '../printing/globals.js'
import { reportsGlobals } from '../reports/globals.js'
import { staffGlobals } from '../staff/globals.js'
import { syncGlobals } from '../sync/globals.js'
import { Velmoran } from './namespace.js'

declare module '../globals.js' {
  interface GlobalKeys {
    mountModalsToDom: typeof mountModalsToDom
    Velmoran: object
  }
}

/** The names that only the till has. */
export function publishPageGlobals(): void {
  publish('page', syncGlobals)
  publish('page', printingGlobals)
  publish('page', staffGlobals)
  publish('page', cashierGlobals)
  publish('page', catalogGlobals)
  publish('page', logisticsGlobals)
  publish('page', reportsGlobals)
  publish('page', layoutGlobals)
  publish('page', { mountModalsToDom, Velmoran })
}
