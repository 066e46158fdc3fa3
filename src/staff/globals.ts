import { hasPermissionForAction } from './rights.js'

type StaffGlobals = typeof staffGlobals

declare module '../globals.js' {
  interface GlobalKeys extends StaffGlobals {}
}

export const staffGlobals = { hasPermissionForAction }
