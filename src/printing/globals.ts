type PrintingGlobals = typeof printingGlobals

declare module '../globals.js' {
  interface GlobalKeys extends PrintingGlobals {}
}

export const printingGlobals = {}
