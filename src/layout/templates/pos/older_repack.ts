/*
 * Builds the dialog for turning bulk stock into retail packs. The form panel pairs a source card
 * with a target card, followed by a preview of stock, cost and margin and a choice of cost rule; a
 * hidden success card sits in the same panel, and a second tab holds the history. Source quantity,
 * target quantity and packaging cost send the same calculation action, because the preview depends
 * on them together. Figures show dashes or zeros until something writes to their ids.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import {
  button,
  choiceCard,
  fieldGroup,
  numberField,
  priceField,
  selectField,
  textField,
} from '../../../markup/controls.js'
import { dialog, tabBar } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { cameraSearch } from '../../../markup/product_search.js'
import { badge, card, emptyState, figureCaption, figureRow, tableFrame } from '../../../markup/records.js'

/**
 * The quantity accepts fractions from 0.1 upward because step is any, so 2.5 sacks is a valid
 * entry. The select holds just its prompt until products are added.
 */
const source = card(safeHtml`
  <div class="heading"><h3>1. Produk Asal (Bahan Dipotong)</h3>${badge('Stok -', { tone: 'bad' })}</div>
  ${cameraSearch('repack-source-search')}
  ${selectField({
    id: 'repack-source-select',
    label: 'Produk asal',
    choices: [{ value: '', text: '-- Pilih Produk Asal (Bahan Baku / Bal / Dus) --' }],
    change: 'repack-source-change',
  })}
  <div>
    ${figureRow('Stok Tersedia:', '-', { id: 'repack-source-stock-badge' })}
    ${figureRow('Harga Beli (Modal):', 'Rp 0', { id: 'repack-source-cost-badge' })}
  </div>
  ${numberField({
    id: 'repack-source-qty',
    label: 'Jumlah yang Di-repack:',
    value: 1,
    input: 'calculate-repack-preview',
    attributes: { min: 0.1, step: 'any' },
    actions: unit('repack-source-unit-label', 'Bal'),
  })}`)

/**
 * Unlike the source, the result counts in whole packs: min 1 with step 1 allows 2 or 3 but not
 * 2.5. Packaging cost is labelled per piece, so with the starting quantity of 10 a cost of 500
 * means 5,000 for the batch.
 */
const target = card(safeHtml`
  <div class="heading"><h3>2. Produk Tujuan (Hasil Kemasan)</h3>${badge('Stok +', { tone: 'ok' })}</div>
  ${cameraSearch('legacy-repack-target-search')}
  ${selectField({
    id: 'repack-target-select',
    label: 'Produk tujuan',
    choices: [{ value: '', text: '-- Pilih Produk Tujuan (Hasil Repack / Pcs) --' }],
    change: 'repack-target-change',
  })}
  <div>
    ${figureRow('Stok Saat Ini:', '-', { id: 'repack-target-stock-badge' })}
    ${figureRow('Harga Jual Toko:', 'Rp 0', { id: 'repack-target-price-badge' })}
  </div>
  <div class="columns">
    ${numberField({
      id: 'repack-target-qty',
      label: 'Hasil Jadi (Qty):',
      value: 10,
      input: 'calculate-repack-preview',
      attributes: { min: 1, step: 1, inputmode: 'numeric' },
      actions: unit('repack-target-unit-label', 'Pcs'),
    })}
    ${priceField({
      id: 'repack-packaging-cost',
      label: 'Biaya Kemasan/Pcs:',
      placeholder: 'Plastik/stiker',
      value: 0,
      input: 'calculate-repack-preview',
      attributes: { min: 0, step: 50 },
    })}
  </div>`)

/**
 * Has to stay a function declaration: source and target call it above this point while the module
 * loads, which works because declarations are hoisted. As a const arrow it would throw a
 * ReferenceError at import. The id lets the unit text, Bal or Pcs at first, be replaced.
 */
function unit(id: string, text: string): SafeHtml {
  return safeHtml`<span id="${id}" class="affix">${text}</span>`
}

/**
 * One rule is checked, so the group starts with an answer; keep it at one when adding a rule.
 */
const COST_RULES = [
  { value: 'new', text: 'Ganti HPP Baru', checked: true },
  {
    value: 'weighted',
    text: 'Rata-Rata Tertimbang',
    title: 'Rata-rata tertimbang modal stok lama + modal stok baru',
  },
  { value: 'keep', text: 'Pertahankan HPP Lama' },
]

/**
 * The alert starts empty with role alert, so assistive technology announces text put into it. Each
 * rule is spread after the shared name repack-hpp-mode; a rule with its own name key would
 * override that and leave the group.
 */
const preview = card(safeHtml`
  <div class="heading">
    <h3>Ringkasan Kalkulasi &amp; Estimasi HPP Baru</h3>${badge('Otomatis Terhitung', { tone: 'info' })}
  </div>
  <div id="repack-validation-alert" class="notice hidden" data-tone="bad" role="alert"></div>
  <div class="figures">
    ${figureRow('Stok Asal:', '-', { id: 'repack-prev-source-stock' })}
    ${figureRow('Stok Hasil:', '-', { id: 'repack-prev-target-stock' })}
    ${figureRow('Total Modal Repack:', 'Rp 0', { id: 'repack-prev-total-cost' })}
    ${figureRow('HPP Hasil per Pcs:', 'Rp 0', { id: 'repack-prev-new-hpp' })}
    ${figureRow('Estimasi Potensi Omzet:', 'Rp 0', { id: 'repack-prev-revenue' })}
    ${figureRow('Margin Keuntungan:', '0%', { id: 'repack-prev-margin' })}
  </div>
  ${fieldGroup(
    'Pembaruan Harga Pokok (HPP) Produk Tujuan:',
    safeHtml`<div class="columns">${COST_RULES.map((rule) => choiceCard({ name: 'repack-hpp-mode', ...rule }))}</div>`,
  )}`)

const form = safeHtml`<div id="repack-main-form-card" class="stack">
  <div class="halves">${source}${target}</div>
  <small class="field-note">*Biaya kemasan: Plastik standing pouch, stiker barcode, klip, dll (opsional).</small>
  ${textField({
    id: 'repack-note',
    label: 'Catatan / Keterangan (Opsional):',
    placeholder: 'Misal: Repack Makaroni Bal 10kg ke kemasan 1kg pouch tebal',
  })}
  ${preview}
</div>`

/**
 * The output already holds text, so the finished repack's number must be written before the hidden
 * class comes off, or the old text shows. The two print buttons carry an id and no click action,
 * unlike the reset button, so their behaviour has to be attached by script.
 */
const success = safeHtml`<section id="repack-success-card" class="card done hidden" role="status">
  ${icon('done')}
  <h3>Repacking Berhasil Diproses!</h3>
  <output id="repack-succ-id">RPK-20260901-0001</output>
  <div>
    ${figureRow('Bahan Asal (Dipotong):', '-', { id: 'repack-succ-source-info' })}
    ${figureRow('Hasil Kemasan (Ditambah):', '-', { id: 'repack-succ-target-info' })}
    ${figureRow('HPP Baru Produk Hasil:', '-', { id: 'repack-succ-hpp-info' })}
    ${figureRow('Barcode Kemasan Baru:', '-', { id: 'repack-succ-target-barcode' })}
  </div>
  <div class="btn-group">
    ${button('Cetak Stiker Barcode Kemasan', { id: 'btn-repack-succ-print-sticker', icon: 'tag' })}
    ${button('Cetak Bukti Dokumen', { id: 'btn-repack-succ-print-receipt', icon: 'printer' })}
    ${button('Repack Produk Lain', { icon: 'refresh', click: 'reset-repack-form' })}
  </div>
</section>`

const HISTORY_CAPTIONS = [
  'No. Dokumen & Waktu',
  'Bahan Asal (Dipotong)',
  'Hasil Repack (Ditambah)',
  figureCaption('Total Modal'),
  'Petugas',
  'Aksi',
]

/**
 * The empty message has its own wrapper because tableFrame gets no empty text here, so the
 * wrapper's hidden class has to be switched according to whether there are rows.
 */
const history = safeHtml`<div id="repack-tab-history-content" class="stack hidden">
  <div class="heading">
    <h3>Daftar Dokumen Repacking Terakhir</h3>
    ${button('↻ Refresh', { tone: 'quiet', click: 'render-repack-history' })}
  </div>
  <div id="repack-history-empty" class="hidden">${emptyState('Belum ada riwayat repacking produk.')}</div>
  ${tableFrame(HISTORY_CAPTIONS, 'repack-history-table-body')}
</div>`

/**
 * The form and the success card share repack-tab-form-content, so a tab switch hides or shows them
 * as a pair, while swapping one for the other works on their own ids. The close option and Batal
 * send the same action.
 */
export const olderRepackDialog = dialog({
  id: 'modal-repack',
  layer: 60,
  onScan: 'pick',
  width: 'table',
  modalBackdrop: true,
  noPrint: true,
  close: 'close-repack-modal',
  title: 'Repacking Stok Produk (Grosir ke Eceran)',
  subtitle: 'Konversi bal/dus/karung ke kemasan pcs dengan kalkulasi HPP otomatis',
  tabs: tabBar('older-repack', [
    {
      text: 'Form Repack',
      id: 'btn-repack-tab-form',
      click: 'switch-repack-tab',
      tab: 'form',
      shows: ['repack-tab-form-content'],
    },
    {
      text: 'Riwayat',
      id: 'btn-repack-tab-history',
      click: 'switch-repack-tab',
      tab: 'history',
      shows: ['repack-tab-history-content'],
    },
  ]),
  body: safeHtml`<div id="repack-tab-form-content" class="stack">${form}${success}</div>${history}`,
  footer: safeHtml`
    ${button('Batal', { click: 'close-repack-modal' })}
    ${button('Proses & Simpan Repacking', { tone: 'primary', icon: 'check', click: 'execute-repacking' })}`,
})
