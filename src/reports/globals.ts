type ReportsGlobals = typeof reportsGlobals

declare module '../globals.js' {
  interface GlobalKeys extends ReportsGlobals {}
}

export const reportsGlobals = {}
