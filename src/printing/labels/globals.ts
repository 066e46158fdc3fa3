/*
 * Collects the functions of the label dialog, picker, printing and selection in one object. The
 * functions go in as they are, while the mode and the format are getters that read `labelChoice`
 * each time they are asked for.
 */
import {
  clearLabelsSelection,
  isolateSingleProductForLabel,
  labelChoice,
  onLabelFormatChange,
  openBatchPrintModal,
  openSinglePrintModal,
  renderLabelPreview,
  selectAllLabelsForPrinting,
  selectInStockLabelsForPrinting,
  setLabelCopies,
  switchLabelMode,
  updateLabelModeButtons,
} from './label_dialog.js'
import {
  filterLabelProductPicker,
  loadMoreLabelProductPicker,
  renderLabelProductPickerList,
  toggleLabelProductPicker,
} from './label_picker.js'
import {
  executePrintLabels,
  executePrintLabelsBluetooth,
  executePrintLabelsNativeFast,
  executePrintLabelsSystem,
  generateSingleLabelHtml,
  preparePrintableLabels,
} from './label_printing.js'
import { getSelectedProductsList } from './label_selection.js'

/** They come with the back office: no sale prints a label. */
export const labelGlobals = {
  openBatchPrintModal,
  openSinglePrintModal,
  switchLabelMode,
  updateLabelModeButtons,
  onLabelFormatChange,
  setLabelCopies,
  renderLabelPreview,
  // A plain value copied here would stay at the mode of load time, because `switchLabelMode`
  // assigns a new string to `labelChoice`. Spreading this object into another would freeze the
  // value in the same way.
  get currentLabelMode() {
    return labelChoice.mode
  },
  // There is no setter: the format changes through `onLabelFormatChange` or `switchLabelMode`.
  get currentLabelFormat() {
    return labelChoice.format
  },

  getSelectedProductsList,
  isolateSingleProductForLabel,
  selectAllLabelsForPrinting,
  selectInStockLabelsForPrinting,
  clearLabelsSelection,
  toggleLabelProductPicker,
  filterLabelProductPicker,
  loadMoreLabelProductPicker,
  renderLabelProductPickerList,

  generateSingleLabelHtml,
  preparePrintableLabels,
  executePrintLabels,
  executePrintLabelsBluetooth,
  executePrintLabelsNativeFast,
  executePrintLabelsSystem,
}
