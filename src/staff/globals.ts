import { sessionGlobals } from './session_globals.js'

type StaffGlobals = typeof staffGlobals

declare module '../globals.js' {
  interface GlobalKeys extends StaffGlobals {}
}

export const staffGlobals = {
  ...sessionGlobals,
  financialsTempUnlocked: false,
}
