/*
 * Builds the static shell of a goods receipt detail dialog at load time; the subtitle span and the
 * body start empty, and their ids are the places where the receipt's content goes in.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { closeIcon, dialog } from '../../../markup/dialog.js'

const ID = 'modal-lpb-detail'

export const goodsReceiptDetailDialog = dialog({
  id: ID,
  layer: 60,
  width: 'table',
  modalBackdrop: true,
  noPrint: true,
  title: 'Detail LPB',
  titleId: 'lpb-detail-title',
  subtitle: safeHtml`<span id="lpb-detail-subtitle"></span>`,
  headerActions: safeHtml`
    ${button('Cetak', { icon: 'printer', click: 'print-lpb-document' })}
    ${closeIcon(ID, 'close-modal', 'Tutup detail LPB')}`,
  body: safeHtml`<div id="lpb-detail-body" class="stack"></div>`,
})
