import { publish } from '../globals.js'
import { ownerGlobals, replacingGlobals } from '../owner/globals.js'
import { initOwnerApp } from '../owner/start.js'

publish('page', { ...ownerGlobals, ...replacingGlobals })
initOwnerApp()
