/*
 * Publishes the globals of the catalogue, logistics, reports and labels, then starts these four
 * and puts the guide into the about panel. The globals go first, so that they are in place by the
 * time a start function runs.
 */
import { catalogGlobals } from '../catalog/globals.js'
import { startCatalog } from '../catalog/start.js'
import { publish } from '../globals.js'
import { guide } from '../layout/templates/auth/guide.js'
import { logisticsEngineGlobals, logisticsGlobals } from '../logistics/globals.js'
import { startLogistics } from '../logistics/start.js'
import { labelGlobals } from '../printing/labels/globals.js'
import { startLabels } from '../printing/labels/start.js'
import { reportsGlobals } from '../reports/globals.js'
import { startReports } from '../reports/start.js'
import { byId, renderInto } from '../shell/page_elements.js'
import { Velmoran } from './namespace.js'

/**
 * Adds `Velmoran` to the known names of globals. This is a type only; the value is published
 * below.
 */
declare module '../globals.js' {
  interface GlobalKeys {
    Velmoran: object
  }
}

/** Brings to life the dialogs that no sale needs; the till has mounted their markup. Nothing here goes online. */
export function mountBackOffice(): void {
  publish('engine', logisticsEngineGlobals)
  publish('page', catalogGlobals)
  publish('page', logisticsGlobals)
  publish('page', reportsGlobals)
  publish('page', labelGlobals)
  publish('page', { Velmoran })
  startCatalog()
  startLogistics()
  startReports()
  startLabels()
  renderInto(byId('panel-about-guide'), guide)
}
