type LogisticsGlobals = typeof logisticsGlobals

declare module '../globals.js' {
  interface GlobalKeys extends LogisticsGlobals {}
}

export const logisticsGlobals = {}
