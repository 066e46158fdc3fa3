/*
 * Builds three dialogs for saving and restoring shop data. The backup dialog on layer 60 is the
 * starting point, with a card for files and a card for the cloud; the local and cloud restore
 * dialogs have layer 70, above it. Each restore dialog asks for one choice, a stock mode or a
 * transaction range, before its start button fires the action that does the work. The markup is
 * fixed at load, and counts, dates and progress are starting texts under ids.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, choiceCard, fieldGroup, fileButton } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { badge, card, figureRow, notice, statTile } from '../../../markup/records.js'

const ID = 'vel-modal-backup'

/**
 * The zeros are starting values; each tile has an id through which the real count is written.
 */
const counts = safeHtml`<div class="tiles">
  ${statTile('Produk', '0 SKU', { id: 'vel-backup-prod-count' })}
  ${statTile('Transaksi', '0 Struk', { id: 'vel-backup-trx-count' })}
  ${statTile('Member', '0 Orang', { id: 'vel-backup-mem-count' })}
</div>`

const file = card(
  safeHtml`<p class="field-note">Simpan produk, transaksi, dan member ke satu file di perangkat.</p>
    <div class="btn-group">
      ${button('Buat file cadangan (.json)', { tone: 'primary', icon: 'download', click: 'download-database-backup' })}
      ${fileButton('Pilih file backup manual (.json)', {
        accept: '.json,application/json,text/plain,*/*',
        change: 'restore-database-backup',
      })}
    </div>`,
  { heading: 'Cadangkan data (file JSON)' },
)

/**
 * This button only carries an open action. The range is chosen and the pull started in the cloud
 * restore dialog below, through execute-restore-cloud.
 */
const cloud = card(
  safeHtml`<p class="field-note">Tarik produk, stok fisik terkini, dan riwayat transaksi langsung dari server cloud.</p>
    <div class="btn-group">
      ${button('Pulihkan dari cloud', { icon: 'cloud-download', click: 'open-restore-cloud-modal' })}
    </div>`,
  { heading: 'Pulihkan dari cloud' },
)

/**
 * The autodetect box is empty and hidden, placed above the file card so that a message put there
 * is read before the user picks a file.
 */
export const backupDialog = dialog({
  id: ID,
  layer: 60,
  title: 'Backup dan restore data',
  subtitle: 'Cadangkan atau pulihkan data toko',
  body: safeHtml`${counts}
    <div id="vel-backup-autodetect-box" class="hidden"></div>
    ${file}
    <p class="divider">ATAU CLOUD SERVER</p>
    ${cloud}`,
  footer: safeHtml`
    ${button('Reset cache', {
      tone: 'quiet',
      icon: 'reset',
      title: 'Bersihkan cache browser dan muat ulang kode terbaru',
      click: 'force-app-cache-reset',
    })}
    ${closeButton('Tutup', ID, 'close-vel-modal')}`,
})

/**
 * Shared by the smart mode and the 30-day range. It has to be defined above both, because they use
 * it while the module is still loading.
 */
const recommended = badge('Direkomendasikan', { tone: 'ok' })

/**
 * Both cards share one radio name, so exactly one mode can be selected, and smart is the default:
 * going to full, which replaces the stock figures too, takes a deliberate click. The card ids
 * differ from the values, so each card can be addressed as a whole, for instance to mark the
 * selected one.
 */
const modes = fieldGroup(
  'Pilih Cara Penanganan Stok Toko:',
  safeHtml`<div class="list">
    ${choiceCard({
      name: 'smart_restore_mode_radio',
      value: 'smart',
      cardId: 'smart-restore-opt-label-smart',
      tone: 'ok',
      checked: true,
      change: 'select-smart-restore-mode',
      text: safeHtml`Mode Cerdas (Amankan Stok) ${recommended}`,
      note: safeHtml`Katalog, barcode, kategori, dan harga jual/beli diperbarui. <b>Sisa stok fisik di kasir saat ini 100% AMAN</b> dan tidak akan tertimpa.`,
    })}
    ${choiceCard({
      name: 'smart_restore_mode_radio',
      value: 'full',
      cardId: 'smart-restore-opt-label-full',
      tone: 'bad',
      change: 'select-smart-restore-mode',
      text: 'Mode Timpa Total (Kloning Mentah)',
      note: 'Seluruh data toko dan angka sisa stok akan digantikan persis seperti angka lama di file cadangan. Khusus jika HP ganti baru dari nol.',
    })}
  </div>`,
)

/**
 * The date and the counts are sample text under ids and have to be replaced with those of the
 * chosen file before the dialog is shown. The count on the right describes the till as it is now,
 * so that the user can compare it with the backup.
 */
export const localRestoreDialog = dialog({
  id: 'modal-smart-restore-local',
  layer: 70,
  modalBackdrop: true,
  noPrint: true,
  close: 'close-smart-restore-modal',
  title: 'Pulihkan Cadangan Lokal',
  subtitle: 'Mode cerdas pencegah kerusakan stok',
  body: safeHtml`
    ${card(safeHtml`<div>
      ${figureRow('Waktu Cadangan', '2026-10-26', { id: 'smart-restore-file-date' })}
      <div class="row">
        <span id="smart-restore-file-stats">0 SKU • 0 Struk</span>
        <span id="smart-restore-current-info">Kasir: 0 Produk</span>
      </div>
    </div>`)}
    ${modes}
    ${notice(
      safeHtml`<strong>Tips:</strong> <b>Tanpa Selisih Palsu:</b> Mode Cerdas memastikan database Cloud tidak menerima lonjakan selisih stok palsu (stock delta), sehingga laporan inventaris tetap sinkron.`,
    )}`,
  footer: safeHtml`
    ${button('Batal', { id: 'btn-cancel-smart-restore', click: 'close-smart-restore-modal' })}
    ${button('Mulai Pulihkan Data', {
      id: 'btn-run-smart-restore',
      tone: 'primary',
      click: 'execute-smart-restore',
    })}`,
})

/**
 * Values are strings, not numbers, because 'none' stands beside '30' and '7'; code that reads the
 * choice must handle it before converting to a number. The badge in the first row and the default
 * selection below are set separately, so they need to be moved together.
 */
const RANGES = [
  [
    '30',
    safeHtml`30 Hari Terakhir ${recommended}`,
    'Laporan bulanan lengkap dan bisa cek struk untuk retur sebulan terakhir.',
  ],
  ['7', '7 Hari Terakhir', 'Khusus pemulihan kilat dan hemat memori perangkat.'],
  [
    'none',
    'Hanya Produk & Sisa Stok Saja',
    'Hanya menarik barang dan sisa stok fisik. Riwayat transaksi dimulai baru dari nol.',
  ],
] as const

/**
 * The default is found by value, not by position as in a list that checks its first row. '30'
 * gives the card id restore-opt-label-30 and starts checked; 'none' gives restore-opt-label-none
 * and does not. Rows can be reordered freely, but changing the value '30' without this comparison
 * leaves nothing selected.
 */
const ranges = fieldGroup(
  'Pilih Rentang Transaksi yang Ingin Dipulihkan:',
  safeHtml`<div class="list">${RANGES.map(([value, text, note]) =>
    choiceCard({
      name: 'restore_cloud_range',
      value,
      text,
      note,
      cardId: `restore-opt-label-${value}`,
      class: 'restore-cloud-opt',
      checked: value === '30',
      change: 'update-restore-range',
    }),
  )}</div>`,
)

/**
 * Hidden until a restore runs. Percentage and status text have separate ids, so either can be
 * updated alone, and changes are announced politely to screen readers.
 */
const progress = safeHtml`<div id="restore-cloud-progress-box" class="notice hidden" data-tone="info" aria-live="polite">
  <span class="spinner"></span>
  <div>
    <div class="heading"><strong>MEMULIHKAN DATA DARI CLOUD...</strong><output id="restore-cloud-progress-pct">0%</output></div>
    <p id="restore-cloud-status-text">Menghubungkan ke server Supabase...</p>
  </div>
</div>`

/**
 * The progress box comes last in the body, right above the buttons. Both footer buttons have ids,
 * so they can be addressed while a restore is running.
 */
export const cloudRestoreDialog = dialog({
  id: 'modal-restore-cloud',
  layer: 70,
  modalBackdrop: true,
  noPrint: true,
  close: 'close-restore-cloud-modal',
  title: 'Pulihkan dari Cloud',
  subtitle: 'Sinkronkan kembali data toko dari server Supabase',
  body: safeHtml`
    <div class="heading">
      <span><small>Akun Toko Cloud</small> <strong id="restore-cloud-store-name">-</strong></span>
      ${badge('STR-....', { id: 'restore-cloud-store-id-badge' })}
    </div>
    ${ranges}
    ${notice(
      safeHtml`<b>Jaminan Keamanan Stok:</b> Sisa stok fisik di rak ditarik persis sesuai kondisi terakhir di cloud, dan <u>TIDAK akan terpotong dobel</u>.`,
      { tone: 'ok', icon: 'shield' },
    )}
    ${progress}`,
  footer: safeHtml`
    ${button('Batal', { id: 'btn-cancel-restore-cloud', click: 'close-restore-cloud-modal' })}
    ${button('Mulai Pulihkan Data', {
      id: 'btn-run-restore-cloud',
      tone: 'primary',
      click: 'execute-restore-cloud',
    })}`,
})
