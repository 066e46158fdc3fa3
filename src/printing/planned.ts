/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  // Merges these names into the `GlobalKeys` of globals.ts. It is type information alone: nothing
  // here creates a function at run time.
  interface GlobalKeys {
    clearLabelsSelection: () => void
    executePrintLabelsBluetooth: () => void
    executePrintLabelsSystem: () => void
    filterLabelProductPicker: (value: string) => void
    isolateSingleProductForLabel: (productId: string) => void
    loadMoreLabelProductPicker: (count: number | 'all') => void
    onLabelFormatChange: () => void
    openBatchPrintModal: (mode: string) => void
    openSinglePrintModal: (productId: string) => void
    renderLabelPreview: () => void
    selectAllLabelsForPrinting: () => void
    selectInStockLabelsForPrinting: () => void
    setLabelCopies: (copies: number) => void
    switchLabelMode: (mode: string) => void
    toggleLabelProductPicker: (open?: boolean) => void
  }
}

/**
 * The empty export makes this file a module, which TypeScript needs to read the block above as an
 * addition to globals.js.
 */
export {}
