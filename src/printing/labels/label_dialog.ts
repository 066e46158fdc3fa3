/*
 * Runs the label dialog: what is chosen, in which mode, format and number of copies, and the
 * preview of it. An action first changes the shared selection, `labelChoice` or a page field, and
 * then redraws what depends on it, ending in `renderLabelPreview` or the picker list. The copies
 * and the picker's search live only in their page fields and are read when needed.
 */
import { refreshScreens } from '../../globals.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import {
  byId,
  readNumber,
  readText,
  renderInto,
  setPressed,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { activeProducts } from '../../store/state/active_products.js'
import { pos } from '../../store/state/pos.js'
import { previewMarkup } from './label_markup.js'
import { redrawLabelPicker, renderLabelProductPickerList, toggleLabelProductPicker } from './label_picker.js'
import { getSelectedProductsList, replaceSelection, selectedInventoryIds } from './label_selection.js'
import { LABEL_FORMATS, type LabelFormat, type LabelMode } from './label_sheet.js'

/** Kept while the page lives, like the selection. */
export const labelChoice: { mode: LabelMode; format: LabelFormat } = { mode: 'shelf', format: 'thermal-58' }

/** Prints what is selected, and everything when nothing is. */
export function openBatchPrintModal(mode = 'shelf'): void {
  // A selection left from the inventory or an earlier opening is kept; only an empty one is
  // filled.
  if (selectedInventoryIds.size === 0) select(activeProducts().map(({ id }) => id))
  open(mode)
}

export function openSinglePrintModal(productId: string): void {
  select([productId])
  // Stays in the mode last used, where a batch opening without an argument returns to 'shelf'.
  open(labelChoice.mode)
}

export function isolateSingleProductForLabel(productId: string): void {
  select([productId])
  renderLabelPreview()
  redrawLabelPicker()
}

export function selectAllLabelsForPrinting(): void {
  // The present ids are passed along so that chosen products that aren't active stay chosen. Ids
  // that occur twice do no harm, since the selection is a Set.
  selectAndList([...selectedInventoryIds, ...activeProducts().map(({ id }) => id)])
}

export function selectInStockLabelsForPrinting(): void {
  // Goes through the whole catalog and asks only for stock, not for whether a product is active.
  selectAndList(pos.products.filter(({ stock }) => stock > 0).map(({ id }) => id))
}

export function clearLabelsSelection(): void {
  selectAndList([])
}

/** The format follows the mode; one chosen by hand holds until the next change or opening. */
export function switchLabelMode(mode: string): void {
  // Any string but 'sticker' means shelf, here and for the format.
  labelChoice.mode = mode === 'sticker' ? 'sticker' : 'shelf'
  labelChoice.format = mode === 'sticker' ? 'sticker-50x30' : 'thermal-58'
  writeFields({ 'label-print-format': labelChoice.format })
  updateLabelModeButtons()
  renderLabelPreview()
}

export function updateLabelModeButtons(): void {
  const isShelf = labelChoice.mode === 'shelf'
  setPressed('btn-mode-shelf', isShelf)
  setPressed('btn-mode-sticker', !isShelf)
  writeText('btn-label-raster-text', isShelf ? 'Cetak Label Harga' : 'Cetak Stiker Barcode')
}

export function onLabelFormatChange(): void {
  // A value that isn't in the list falls back to 'thermal-58', so `labelChoice` holds only known
  // formats.
  labelChoice.format = LABEL_FORMATS.find((format) => format === readText('label-print-format')) ?? 'thermal-58'
  renderLabelPreview()
}

export function setLabelCopies(count: number): void {
  writeFields({ 'label-print-copies': count })
  renderLabelPreview()
}

export function readLabelCopies(): number {
  // Gives a whole number of at least 1, which `labelSheet` relies on: 2.7 becomes 2, and 0 or -3
  // becomes 1.
  return Math.max(1, Math.trunc(readNumber('label-print-copies') ?? 1))
}

export function renderLabelPreview(): void {
  const products = getSelectedProductsList()
  writeText('label-print-products-summary', `${products.length} produk dipilih`)
  writeText('label-print-total-count', products.length * readLabelCopies())
  // Greyed but not disabled: a press says what is missing.
  byId('btn-print-labels-bluetooth').classList.toggle('opacity-65', products.length === 0)
  renderInto('label-preview-container', previewMarkup(products, labelChoice.mode, labelChoice.format))
}

function open(mode: string): void {
  openModal('modal-print-label')
  // Closing the picker draws no rows, so the search has to be emptied here for the next time it
  // opens. The mode comes last because it draws the preview.
  writeFields({ 'label-picker-search': '' })
  toggleLabelProductPicker(false)
  switchLabelMode(mode)
}

function select(ids: readonly string[]): void {
  replaceSelection(ids)
  // The inventory table shows the same ticks, so it would be out of date without this.
  refreshScreens('renderInventoryTable')
}

/** These choices are about the whole catalog, so the list shows the whole of it. */
function selectAndList(ids: readonly string[]): void {
  select(ids)
  renderLabelPreview()
  renderLabelProductPickerList()
}
