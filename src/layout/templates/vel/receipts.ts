/*
 * Builds the receipt history dialog: payment method pills, a search field and an empty list
 * container. Pills and search each name a render or filter action, and the rows are filled in
 * later under the container's id. The pill for all methods starts pressed, so the first view is
 * unfiltered.
 */
import { safeHtml } from '../../../domain/index.js'
import { controlAttributes } from '../../../markup/attributes.js'
import { iconButton, searchField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'

const ID = 'vel-modal-receipts'

/**
 * The key is passed to the filter action as `method`; `all` is no payment method but stands for no
 * filter, so the filter has to treat it separately.
 */
const METHODS = [
  ['all', 'Semua'],
  ['cash', 'Tunai'],
  ['qris', 'QRIS'],
  ['transfer', 'Transfer'],
  ['kasbon', 'Kasbon'],
] as const

/**
 * Clearing a field from code fires no input event, so the clear button also names the render
 * action to run afterwards; without `after-clear` the list would keep showing the old matches.
 */
const search = searchField({
  id: 'vel-receipts-search-input',
  code: 'number',
  label: 'Cari struk',
  placeholder: 'Ketik nomor nota (cth: 0034), kasir, atau nominal...',
  input: 'render-vel-receipts',
  actions: iconButton('close', 'Hapus pencarian', {
    click: 'clear-target-input',
    data: { 'target-id': 'vel-receipts-search-input', 'after-clear': 'render-vel-receipts' },
  }),
})

/**
 * `aria-pressed` is written out as `true` or `false`, giving `true` for `all` and `false` for the
 * other four. It marks the active pill, so a filter change must move it from one button to the
 * other.
 */
const methods = safeHtml`<div id="vel-receipts-method-filters" class="pills" role="group" aria-label="Filter metode bayar">
  ${METHODS.map(
    ([method, text]) =>
      safeHtml`<button type="button" aria-pressed="${method === 'all'}"${controlAttributes({
        click: 'filter-vel-receipts-method',
        data: { method },
      })}>${text}</button>`,
  )}
</div>`

export const receiptsDialog = dialog({
  id: ID,
  layer: 60,
  width: 'list',
  title: 'Riwayat struk',
  subtitle: 'Cari transaksi hari ini dan cetak ulang nota',
  body: safeHtml`${methods}${search}<div id="vel-receipts-list-container" class="list"></div>`,
  footer: closeButton('Tutup', ID, 'close-vel-modal'),
})
