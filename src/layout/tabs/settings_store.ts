/*
 * Builds the settings section for the shop's identity and its receipt: name, slogan, address,
 * phone, paper width, closing message and the cashier sound. The parts are stacked inside one body
 * that settingSection folds away. The fields carry no saved values, so what shows at first is
 * placeholder or starting text until something fills them by id.
 */
import { safeHtml } from '../../domain/index.js'
import { button, phoneField, selectField, switchField, textArea, textField } from '../../markup/controls.js'
import { badge, figureRow } from '../../markup/records.js'
import { PHONE_NOTE } from '../templates/vel/store_profile.js'
import { guideBox, saveButton, settingSection } from './settings_section.js'

/**
 * The header badge says 58mm, the same as the first paper width choice, so the two starting values
 * belong together. The shop id is readonly rather than disabled: it can't be edited, yet its text
 * can still be focused and selected, and the copy button beside it has its own action. Labels that
 * carry a badge are safeHtml templates; the others are plain strings. The phone note is shared
 * with the store profile template, so changing PHONE_NOTE changes the wording here too.
 */
export const storeSection = settingSection({
  id: 'sec-store',
  icon: 'store',
  title: 'Identitas Toko & Format Struk',
  badgeId: 'badge-status-sec-store',
  badge: '58mm',
  body: safeHtml`
    ${guideBox(
      'Identitas Toko & Format Cetak Struk',
      'Nama, alamat, dan pesan yang tampil di struk. Tersimpan juga di cloud (Supabase) untuk semua terminal toko.',
    )}
    <div class="halves">
      ${textField({
        id: 'setting-store-name',
        label: 'Nama Toko',
        required: true,
        placeholder: 'Nama toko minimarket...',
      })}
      ${textField({
        id: 'setting-store-tagline',
        label: 'Slogan Toko (Tagline Struk)',
        placeholder: 'Contoh: Belanja Hemat & Lengkap (Kosongkan jika tanpa slogan)',
        note: 'Tercetak di struk tepat di bawah nama toko. Kosongkan jika tanpa slogan.',
      })}
      ${textField({
        id: 'setting-store-id',
        label: safeHtml`ID Toko (Store ID Tenant) ${badge('Terkunci Unik')}`,
        placeholder: 'STR-XXXX',
        note: 'Dibuat otomatis oleh sistem untuk keamanan database.',
        attributes: { readonly: true },
        actions: button('Salin', { tone: 'quiet', icon: 'copy', click: 'copy-store-id' }),
      })}
      <div class="columns">
        ${textField({ id: 'setting-store-code', label: 'Kode Toko' })}
        ${textField({ id: 'setting-pos-number', label: 'No. Terminal POS' })}
      </div>
    </div>
    ${figureRow(
      safeHtml`Kasir Bertugas &amp; Shift Kerja ${badge('Otomatis Singkron Login')}`,
      'Belum Ada Kasir Login (Terkunci)',
      { id: 'setting-active-user-preview' },
    )}
    <div class="halves">
      ${textField({ id: 'setting-store-address', label: 'Alamat Toko' })}
      ${phoneField({ id: 'setting-store-phone', label: 'No. Telepon Toko', note: PHONE_NOTE })}
      ${selectField({
        id: 'setting-paper-width',
        label: 'Ukuran Kertas Struk Thermal',
        note: 'Mengatur lebar struk kasir thermal di layar, cetak USB & export PDF.',
        change: 'change-paper-width',
        choices: [
          { value: '58mm', text: '58mm (Standar POS Kasir / Mini Thermal)' },
          { value: '80mm', text: '80mm (Lebar / Supermarket Thermal)' },
        ],
      })}
      ${textArea({ id: 'setting-receipt-footer', label: 'Pesan Penutup Struk', rows: 2 })}
    </div>
    ${switchField({ id: 'setting-enable-sound', text: 'Aktifkan Bunyi Beep Kasir' })}
    <div class="form-end">${saveButton('Simpan Identitas Toko')}</div>`,
})
