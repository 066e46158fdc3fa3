import { publish } from '../globals.js'
import { startLiveClock } from '../owner/frame/clock.js'
import { mountOwnerShellToDom } from '../owner/frame/mount.js'
import { ownerGlobals, replacingGlobals } from '../owner/globals.js'
import { initOwnerTheme } from '../owner/ui/theme.js'
import { startEngine } from './engine.js'

startEngine()
publish('page', { ...ownerGlobals, ...replacingGlobals })
mountOwnerShellToDom()
initOwnerTheme()
startLiveClock()
