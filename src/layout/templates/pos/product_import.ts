/*
 * Builds the product import dialog as constant markup, put together once when the module loads.
 * Small fragments (drop zone, template card, preview table, package cards) are wrapped in three
 * sections, and the exported dialog sets those sections in its body around the conflict rule. The
 * two tabs name sections by id in their shows lists, so those ids must stay the same in both
 * places. Buttons and fields carry only action names; reading a file, filling the preview and
 * saving are left to the handlers of those actions, which find their targets through the element
 * ids.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { button, choiceCard, fieldGroup } from '../../../markup/controls.js'
import { dialog, tabBar } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { INVENTED_BRANDS } from '../../../markup/invented_brands.js'
import { badge, cardsOnPhone, notice } from '../../../markup/records.js'

/**
 * Each row is the submitted value, the card's title and its note. The order matters: the first row
 * is the one preselected below, so moving replace_all to the top would make emptying the catalogue
 * the default. With as const the rows stay fixed tuples, so the destructuring in the map gets
 * three strings.
 */
const CONFLICT_RULES = [
  [
    'update_keep_stock',
    'Update & Amankan Stok',
    'Perbarui harga/nama, stok fisik toko kasir tetap aman (Rekomendasi).',
  ],
  ['skip', 'Lewati (Skip)', 'Hanya tambahkan barang baru yang belum ada di toko.'],
  ['replace_all', 'Timpa Penuh (Replace)', 'Kosongkan katalog lama dan ganti 100% dengan data baru.'],
] as const

/**
 * The cards share one name, which makes them a single choice, and index === 0 checks just the
 * first: update_keep_stock starts selected, skip and replace_all do not. Each card fires
 * review-import on change, because another rule alters what the preview has to say about a file
 * that was already read.
 */
const conflictRule = fieldGroup(
  'Aturan Jika Barcode Sama (Konflik Data):',
  safeHtml`<div class="columns">${CONFLICT_RULES.map(([value, text, note], index) =>
    choiceCard({ name: 'import-conflict-mode', value, text, note, checked: index === 0, change: 'review-import' }),
  )}</div>`,
)

/**
 * Placed under the drop zone in the local section, so it comes and goes with the upload tab.
 */
const template = safeHtml`<div class="card offer">
  <div class="item-text">
    <strong>Belum punya format file yang cocok?</strong>
    <small>Unduh format template standar Excel / CSV kami yang sudah dilengkapi contoh kolom.</small>
  </div>
  ${button('Unduh Template CSV', { icon: 'download', click: 'download-product-template' })}
</div>`

/** The file field covers the whole zone, so a file can also be dropped there. */
const dropZone = safeHtml`<div id="import-dropzone" class="drop-zone">
  <input type="file" id="import-file-input" accept=".csv, .xlsx, .xls, .json" data-pos-change="handle-product-file-upload" />
  <label for="import-file-input">
    ${icon('spreadsheet')}
    <strong>Pilih File Excel (.xlsx / .xls) atau CSV dari Perangkat</strong>
    <small>Mendukung format .xlsx, .xls, .csv, dan .json</small>
    <span class="btn" data-tone="plain">Pilih Dokumen</span>
  </label>
</div>`

/**
 * Eight labels for eight body cells, although the header has only seven th elements: its Kategori
 * / Satuan heading spans two columns, 3 + 2 + 3 = 8. Rows put into the table body need their cells
 * in this order, or the labels handed to cardsOnPhone name the wrong values.
 */
const PREVIEW_CELLS = [
  'No',
  'Barcode',
  'Nama Produk',
  'Kategori',
  'Satuan',
  'Harga Beli HPP',
  'Harga Eceran (A)',
  'Grosir B / C',
]

/**
 * Starts hidden, with a count of 0 Produk, an empty table body and a disabled save button. A
 * handler that has read a file must therefore fill the parts by id, reveal the box and enable the
 * button; revealing it alone leaves nothing that can be saved.
 */
const preview = safeHtml`<div id="import-preview-box" class="stack hidden">
  <div class="heading">
    <h3>Pratinjau Data yang Terbaca:</h3>${badge('0 Produk', { id: 'import-preview-count', tone: 'ok' })}
  </div>
  <p id="import-preview-forecast" class="field-note"></p>
  <div id="import-preview-doubts"></div>
  <div class="form-end">
    ${button('Simpan & Impor ke Kasir', {
      id: 'btn-process-local-import',
      tone: 'primary',
      icon: 'save',
      disabled: true,
      click: 'execute-local-import',
    })}
  </div>
  <div class="table-scroll"><table class="table"${cardsOnPhone(PREVIEW_CELLS)}>
    <thead><tr>
      <th scope="col">No</th>
      <th scope="col">Barcode</th>
      <th scope="col">Nama Produk</th>
      <th scope="col" colspan="2">Kategori / Satuan</th>
      <th scope="col" data-figure>Harga Beli HPP</th>
      <th scope="col" data-figure>Harga Eceran (A)</th>
      <th scope="col" data-figure>Grosir B / C</th>
    </tr></thead>
    <tbody id="import-preview-tbody"></tbody>
  </table></div>
</div>`

/**
 * One product package offered on the cloud tab.
 */
interface Package {
  /**
   * Sent along with the click as data; it is the only thing that tells fetch-cloud-catalog which
   * package was chosen.
   */
  category: string
  title: string
  holds: string
  action: string
  /**
   * Optional, and more than a label: its presence also makes the card full width.
   */
  count?: string
}

/**
 * Cards appear in this order. The figure 1.060 is plain text, written in both count and action of
 * the first entry, so the two have to be changed together.
 */
const PACKAGES: readonly Package[] = [
  {
    category: 'all',
    title: 'Paket Komplit Seluruh Duzud Indonesia',
    count: '1.060 Produk',
    holds: 'Sembako, mie instan, snack, minuman, perawatan tubuh, kebersihan rumah, dan obat bebas.',
    action: 'Pasang Seluruh 1.060 Master Produk ke Kasir',
  },
  {
    category: 'sembako_mie',
    title: 'Sembako & Mie Instan',
    holds: 'Mie Lezato, Sruputa, Kilau Sawit, Tebuna, Kincir Mas, dan lainnya.',
    action: 'Pasang Paket Sembako & Mie',
  },
  {
    category: 'snack_minuman',
    title: 'Snack & Minuman Segar',
    holds: 'Krezzo, Marisela, Tirtaluna, Teh Kebun Asri, Jangkar Tua, dan lainnya.',
    action: 'Pasang Paket Snack & Minuman',
  },
  {
    category: 'home_personal',
    title: 'Home Care & Toiletries',
    holds: 'Binara, Kesata, Basuha, Senyuma, Kemilaua, dan lainnya.',
    action: 'Pasang Paket Kebersihan & Mandi',
  },
  {
    category: 'kesehatan',
    title: 'Obat Bebas & Farmasi',
    holds: 'Redanol, Mbah Suro, Lambunga, Iodara, Rekata, dan lainnya.',
    action: 'Pasang Paket Obat Bebas',
  },
]

/**
 * A truthy count switches both the class and the badge. The 'all' package with '1.060 Produk'
 * becomes "card full" with a badge; 'sembako_mie' has no count, so it becomes "card" and the badge
 * slot is an empty string. An empty count would behave like a missing one.
 */
function packageCard({ category, title, holds, action, count }: Package): SafeHtml {
  return safeHtml`<article class="${count ? 'card full' : 'card'}">
    <div class="heading"><h3>${title}</h3>${count ? badge(count, { tone: 'brand' }) : ''}</div>
    <small class="field-note">${holds}</small>
    ${button(action, { icon: 'cloud-download', click: 'fetch-cloud-catalog', data: { category } })}
  </article>`
}

/**
 * Has no hidden class, unlike the cloud section, so the dialog opens on the upload tab's content.
 */
const localSection = safeHtml`<section id="import-section-local" class="stack">${dropZone}${template}</section>`

/** Below the rules, which decide what the preview says. */
const readSection = safeHtml`<section id="import-section-read">${preview}</section>`

/**
 * Hidden at first because the local tab comes first; the cloud tab's shows list refers to this id.
 */
const cloudSection = safeHtml`<section id="import-section-cloud" class="stack hidden">
  <div>
    <h3>Master FMCG Indonesia Siap Pakai (Barcode 899)</h3>
    <p class="field-note">Pilih paket produk yang ingin langsung Anda pasang ke kasir. Tanpa perlu input manual, saat produk fisik berbarcode sama di-scan barcode scanner kasir otomatis langsung terbaca!</p>
  </div>
  ${notice(INVENTED_BRANDS)}
  <div class="halves">${PACKAGES.map(packageCard)}</div>
</section>`

/**
 * The conflict rule stands in the body between the two local sections but in neither tab's shows
 * list, since it matters for file uploads and cloud packages alike. That is why the local tab has
 * to name two ids instead of one wrapper. The footer is not listed either, so its two destructive
 * buttons belong to both tabs.
 */
export const productImportDialog = dialog({
  id: 'modal-import-products',
  layer: 50,
  width: 'table',
  modalBackdrop: true,
  noPrint: true,
  close: 'close-import-modal',
  title: 'Impor Katalog Produk Toko',
  subtitle: 'Unggah file Excel/CSV dari perangkat Anda atau unduh Master FMCG Indonesia dari Cloud Supabase.',
  tabs: tabBar('import', [
    {
      text: '1. Unggah dari Komputer / HP',
      id: 'import-tab-btn-local',
      click: 'switch-import-tab',
      tab: 'local',
      shows: ['import-section-local', 'import-section-read'],
    },
    {
      text: '2. Unduh Master Indonesia (Supabase)',
      id: 'import-tab-btn-cloud',
      click: 'switch-import-tab',
      tab: 'cloud',
      shows: ['import-section-cloud'],
    },
  ]),
  body: safeHtml`${localSection}${conflictRule}${readSection}${cloudSection}`,
  footer: safeHtml`
    ${button('Tutup', { click: 'close-import-modal' })}
    ${button('Kosongkan Seluruh Katalog', {
      tone: 'danger',
      icon: 'delete',
      title: 'Hapus seluruh produk untuk mulai dari nol',
      click: 'clear-all-store-products',
    })}
    ${button('Reset Stok Jadi 0', {
      tone: 'danger',
      icon: 'reset',
      title: 'Atur jumlah stok seluruh barang toko menjadi 0 untuk persiapan LPB',
      click: 'reset-all-product-stocks',
    })}`,
})
