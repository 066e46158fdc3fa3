/*
 * Builds two dialogs: one edits the shop's identity as printed on receipts, the other shows a
 * sample receipt at full format. The first puts its input fields beside a small live sample, and
 * its Preview button names the action for the second. The second has only an empty container for
 * the receipt. Both are static markup, joined to their behaviour by element ids and action names.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, fieldGroup, phoneField, textArea, textField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'

const ID = 'vel-modal-profile'
/**
 * Also the beginning of the id of the container inside, which adds "-content"; the two must not be
 * confused when one is looked up.
 */
const PREVIEW_ID = 'vel-profile-receipt-preview'

export const PHONE_NOTE =
  'Tercetak di struk. Satu nomor HP bisa juga untuk masuk dan reset PIN toko, setelah disetujui dengan PIN Owner.'

/**
 * Each field has a counterpart in the sample whose id contains "live": `vel-profile-tagline` goes
 * with `vel-profile-live-tagline`. The name is the exception, as `vel-profile-store-name` goes
 * with `vel-profile-live-name`.
 */
const fields = safeHtml`<div class="stack">
  ${textField({
    id: 'vel-profile-store-name',
    label: 'Nama toko minimarket',
    required: true,
    placeholder: 'Nama toko minimarket...',
  })}
  ${textField({
    id: 'vel-profile-tagline',
    label: 'Slogan toko',
    optional: true,
    placeholder: 'Contoh: Belanja Hemat & Lengkap',
    note: 'Tercetak di struk tepat di bawah nama toko. Kosongkan jika tanpa slogan.',
  })}
  ${textField({ id: 'vel-profile-address', label: 'Alamat toko', placeholder: 'Alamat lengkap toko...' })}
  ${phoneField({
    id: 'vel-profile-phone',
    label: 'Nomor WhatsApp / telepon',
    placeholder: '08...',
    note: PHONE_NOTE,
  })}
  ${textArea({
    id: 'vel-profile-footer',
    label: 'Pesan footer struk belanja',
    rows: 3,
    placeholder: 'Pesan ucapan terima kasih di bagian bawah struk...',
  })}
</div>`

/**
 * The texts are what shows before any value is written in. The slogan's line starts hidden, since
 * a shop may have none. The product line has no id and stays the same whatever is typed.
 */
const sample = fieldGroup(
  'Pratinjau struk',
  safeHtml`<div class="receipt-sample">
    <strong id="vel-profile-live-name">VELMORAN DUZUD</strong>
    <span id="vel-profile-live-tagline" class="hidden"></span>
    <span id="vel-profile-live-address">Alamat toko</span>
    <span id="vel-profile-live-phone">WA: -</span>
    <div><span>Contoh Produk x2</span><span>Rp 10.000</span></div>
    <span id="vel-profile-live-footer">Terima kasih atas kunjungan Anda.</span>
  </div>`,
)

export const storeProfileDialog = dialog({
  id: ID,
  layer: 60,
  width: 'list',
  title: 'Profil toko dan struk',
  subtitle: 'Identitas toko yang tercetak di struk belanja',
  body: safeHtml`<div class="halves">${fields}${sample}</div>`,
  footer: safeHtml`
    ${button('Preview', {
      icon: 'receipt',
      title: 'Lihat contoh dengan format struk kasir',
      click: 'preview-vel-profile-receipt',
    })}
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Simpan profil toko', { tone: 'primary', icon: 'save', click: 'save-vel-profile' })}`,
})

/**
 * Layer 70 puts it above the profile's 60, and its button closes this id alone, so the form
 * beneath is still there to return to. The tabindex lets the keyboard focus the paper and scroll a
 * long receipt.
 */
export const receiptPreviewDialog = dialog({
  id: PREVIEW_ID,
  layer: 70,
  modalBackdrop: true,
  title: 'Preview Struk',
  subtitle: 'Contoh transaksi • format struk kasir',
  body: safeHtml`<div class="paper-desk" tabindex="0"><div id="vel-profile-receipt-preview-content"></div></div>`,
  footer: closeButton('Kembali ke Profil', PREVIEW_ID, 'close-vel-modal'),
})
