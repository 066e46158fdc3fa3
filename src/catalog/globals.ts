type CatalogGlobals = typeof catalogGlobals

declare module '../globals.js' {
  interface GlobalKeys extends CatalogGlobals {}
}

export const catalogGlobals = {}
