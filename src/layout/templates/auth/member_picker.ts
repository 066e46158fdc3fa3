/*
 * Builds the member dialog of the till from three panels: search, the full list, and registration.
 * All three are in the page from the start, and the tab bar names the panel that belongs to each
 * tab, so switching is a matter of showing one and hiding the others. Buttons inside the panels
 * use the same switch-member-tab action as the tabs. Results and table rows start empty and are
 * filled through their ids.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, phoneField, searchField, textArea, textField } from '../../../markup/controls.js'
import { closeIcon, dialog, partFooter, tabBar } from '../../../markup/dialog.js'
import { figureCaption, notice, tableFrame } from '../../../markup/records.js'

/**
 * Shared by the dialog and its close icon, so that the icon closes this dialog.
 */
const ID = 'modal-member-management'

/**
 * The panel that is visible at first, in line with the first tab. Its id has to match the shows
 * entry of that tab; the button for a quick registration passes register, the tab value of the
 * third panel.
 */
const search = safeHtml`<div id="member-tab-content-search" class="stack">
  ${searchField({
    id: 'member-search-input',
    code: 'number',
    label: 'Cari member',
    placeholder: 'Ketik nomor HP atau nama pelanggan...',
    input: 'render-member-search-results',
  })}
  <div id="member-search-results" class="list"></div>
  <div class="item">
    <div class="item-text">
      <strong>Pelanggan baru belum memiliki nomor member?</strong>
      <small>Daftarkan langsung dalam hitungan detik agar mendapatkan poin belanja.</small>
    </div>
    ${button('+ Daftar cepat', { click: 'switch-member-tab', data: { tab: 'register' } })}
  </div>
</div>`

/**
 * Starts hidden. The second argument of tableFrame is the id under which the rows are filled in,
 * and the column titles have to stay in the order in which those rows put their cells.
 */
const list = safeHtml`<div id="member-tab-content-list" class="stack hidden">
  <div class="search-line">
    ${searchField({
      id: 'member-list-search-input',
      code: 'number',
      label: 'Filter daftar member',
      placeholder: 'Filter daftar member...',
      input: 'render-all-members-table',
    })}
    ${button('+ Member baru', { click: 'switch-member-tab', data: { tab: 'register' } })}
  </div>
  ${tableFrame(
    ['Nama Pelanggan', 'No. HP', figureCaption('Saldo Poin'), figureCaption('Total Belanja'), 'Aksi'],
    'all-members-table-body',
  )}
</div>`

/**
 * The form itself is the panel, so its id serves both as the shows target and as the form to
 * submit. The primary button has type submit, so clicking it and pressing Enter in a single-line
 * field both go through the form's register-member hook, after the browser's own check of the
 * required fields unless that is turned off. Kembali passes search and leads back to the first
 * panel.
 */
const register = safeHtml`<form id="form-register-member" class="stack hidden" data-pos-submit="register-member">
  <div class="columns">
    ${textField({
      id: 'member-reg-name',
      label: 'Nama lengkap pelanggan',
      required: true,
      placeholder: 'Contoh: Ibu Sari',
      attributes: { autocomplete: 'off' },
    })}
    ${phoneField({
      id: 'member-reg-phone',
      code: 'number',
      label: 'Nomor HP / WhatsApp (ID member)',
      required: true,
      placeholder: 'Contoh: 081234567890',
    })}
  </div>
  ${textArea({
    id: 'member-reg-address',
    label: 'Alamat / catatan',
    optional: true,
    rows: 2,
    placeholder: 'Alamat rumah, kantor, atau catatan pelanggan...',
  })}
  ${notice(
    safeHtml`<strong>Bonus pendaftaran: otomatis mendapat 50 poin pembuka!</strong>
      <p>Member baru langsung aktif dan dapat langsung digunakan untuk transaksi kasir saat ini.</p>`,
    { tone: 'ok', icon: 'gift' },
  )}
  ${partFooter(safeHtml`
    ${button('Kembali', { click: 'switch-member-tab', data: { tab: 'search' } })}
    ${button('Daftar dan pasang ke kasir', { id: 'btn-register-member', tone: 'primary', type: 'submit' })}`)}
</form>`

/**
 * The tab values search, list and register are what the buttons in the panels send, so renaming
 * one means changing it in both places. The order of the panels in the body has no effect on which
 * one shows; their hidden classes decide that.
 */
export const memberPickerDialog = dialog({
  id: ID,
  layer: 60,
  width: 'list',
  modalBackdrop: true,
  noPrint: true,
  title: 'Member dan pelanggan setia',
  subtitle: 'Cari nomor HP pelanggan, kumpulkan poin belanja, dan kelola member toko.',
  headerActions: closeIcon(ID, 'close-modal', 'Tutup'),
  tabs: tabBar('member', [
    {
      text: 'Pilih member kasir',
      id: 'member-tab-btn-search',
      click: 'switch-member-tab',
      tab: 'search',
      shows: ['member-tab-content-search'],
    },
    {
      text: 'Daftar seluruh member',
      id: 'member-tab-btn-list',
      click: 'switch-member-tab',
      tab: 'list',
      shows: ['member-tab-content-list'],
    },
    // The registration has a panel but no tab to press.
    {
      text: 'Member baru',
      id: 'member-tab-btn-register',
      hidden: true,
      tab: 'register',
      shows: ['form-register-member'],
    },
  ]),
  body: safeHtml`${search}${list}${register}`,
})
