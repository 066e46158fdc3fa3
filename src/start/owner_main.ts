/*
 * Publishes the globals and then starts the owner's app, so that the names exist when it runs;
 * where both page sets share a name, replacingGlobals wins.
 */
import { publish } from '../globals.js'
import { logisticsEngineGlobals } from '../logistics/engine_globals.js'
import { ownerGlobals, replacingGlobals } from '../owner/globals.js'
import { initOwnerApp } from '../owner/start.js'
import { cycleGlobals } from '../sync/cycle/globals.js'

publish('engine', cycleGlobals)
publish('engine', logisticsEngineGlobals)
publish('page', { ...ownerGlobals, ...replacingGlobals })
initOwnerApp()
