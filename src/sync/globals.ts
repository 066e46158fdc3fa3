import { cycleGlobals } from './cycle/globals.js'

type SyncGlobals = typeof syncGlobals

declare module '../globals.js' {
  interface GlobalKeys extends SyncGlobals {}
}

export const syncGlobals = { ...cycleGlobals }
