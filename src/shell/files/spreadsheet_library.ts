export type SpreadsheetLibrary = Pick<typeof import('@e965/xlsx'), 'read' | 'utils' | 'write'>

declare global {
  /** An embedding page may bring the library itself. */
  var XLSX: SpreadsheetLibrary | undefined
}

let loaded: SpreadsheetLibrary | undefined

/** The library, when it is there without waiting. */
export function spreadsheetLibrary(): SpreadsheetLibrary | undefined {
  return globalThis.XLSX ?? loaded
}

/** The library is large, so the first use loads it. Nothing when that fails; the next call tries again. */
export async function loadSpreadsheetLibrary(): Promise<SpreadsheetLibrary | undefined> {
  try {
    if (!spreadsheetLibrary()) loaded = await import('@e965/xlsx')
  } catch (error) {
    console.warn('[ReportsScreen] Gagal memuat modul xlsx:', error)
  }
  return spreadsheetLibrary()
}
