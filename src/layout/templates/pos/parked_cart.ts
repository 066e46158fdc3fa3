/*
 * Builds the dialog listing sales put on hold; parkir-list-container starts empty and is where the
 * held carts go in, with an empty-state message as its next sibling.
 */
import { safeHtml } from '../../../domain/index.js'
import { closeIcon, dialog } from '../../../markup/dialog.js'
import { emptyState } from '../../../markup/records.js'

const ID = 'modal-parkir'

export const parkedCartDialog = dialog({
  id: ID,
  layer: 50,
  phone: 'card',
  modalBackdrop: true,
  noPrint: true,
  title: 'Daftar Transaksi Diparkir',
  subtitle: 'Lanjutkan keranjang belanja yang ditahan sementara',
  headerActions: closeIcon(ID, 'close-modal', 'Tutup daftar parkir'),
  body: safeHtml`<div id="parkir-list-container" class="list"></div>
    ${emptyState('Tidak ada transaksi diparkir', '', { icon: 'pause' })}`,
})
