type CashierGlobals = typeof cashierGlobals

declare module '../globals.js' {
  interface GlobalKeys extends CashierGlobals {}
}

export const cashierGlobals = {}
