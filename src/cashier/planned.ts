/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
    handleMainPayClick: () => void
    openShiftModalFromCart: () => void
  }
}

export {}
