/*
 * Builds the dialog for the shop's payment settings, split into a QRIS tab and a tab for the bank
 * account and card terminals. Both panels are in the body from the start, with the second hidden,
 * and the tab bar links each tab to its panel by element id. One footer serves both tabs, so its
 * single save action is offered whichever panel is open. The terminal choices are generated from
 * the shared `EDC_BANKS` list.
 */
import { EDC_BANKS, safeHtml } from '../../../domain/index.js'
import { button, fileButton, textField } from '../../../markup/controls.js'
import { closeButton, dialog, tabBar } from '../../../markup/dialog.js'

const ID = 'vel-modal-qris'

/**
 * The image starts hidden without a `src` and the text placeholder stands in its frame. Once a
 * picture is set, the two have to be swapped together, or the frame shows both or neither.
 */
const preview = safeHtml`<div class="stack qris">
  <div class="code-frame">
    <img id="vel-qris-preview-img" class="hidden" alt="QRIS Preview" />
    <div id="vel-qris-preview-placeholder">[ QRIS TOKO ]</div>
  </div>
  <small id="vel-qris-nmid-display">NMID: -</small>
  ${button('Tes cetak struk QRIS', { icon: 'printer', click: 'print-vel-test-qris' })}
</div>`

/**
 * This panel has no `hidden` class because its tab comes first. Its id must match the `shows`
 * entry of the `qris` tab, otherwise switching tabs would not reach it.
 */
const qris = safeHtml`<div id="vel-pay-tab-qris-content" class="halves">
  <div class="stack">
    ${textField({
      id: 'vel-qris-merchant-name',
      label: 'Nama merchant terdaftar',
      required: true,
      placeholder: 'Nama Merchant Resmi',
    })}
    ${textField({ id: 'vel-qris-nmid', label: 'NMID toko', placeholder: 'ID1020...' })}
    <div class="field">
      <div>${fileButton('Unggah gambar QRIS (opsional)', { id: 'vel-qris-file-input', accept: 'image/*' })}</div>
      <small class="field-note">Format gambar barcode QRIS statis toko (JPG/PNG).</small>
    </div>
  </div>
  ${preview}
</div>`

/**
 * The account number is a text field with a numeric `inputmode`: phones offer the digit keypad,
 * while leading zeros stay part of the text.
 */
const account = safeHtml`<section class="stack">
  <h3>Rekening transfer kasir</h3>
  <div class="columns">
    ${textField({ id: 'vel-edc-bank-name', label: 'Nama bank toko', placeholder: 'Contoh: BCA / BRI / Mandiri' })}
    ${textField({
      id: 'vel-edc-bank-acc',
      label: 'Nomor rekening',
      placeholder: 'Nomor Rekening Toko',
      attributes: { inputmode: 'numeric' },
    })}
    ${textField({ id: 'vel-edc-bank-holder', label: 'Atas nama pemilik', placeholder: 'Nama Pemilik Rekening' })}
  </div>
</section>`

/**
 * Checkbox ids come from the lower-cased bank name, so an entry `ABC` gives `vel-edc-chk-abc`;
 * code that reads or restores the choices must build the id the same way. The boxes start checked,
 * meaning a bank counts as active until stored settings say otherwise.
 */
const terminals = safeHtml`<section class="stack">
  <div>
    <h3>Mesin EDC di meja kasir</h3>
    <small class="field-note">Pilih bank mesin EDC yang aktif di toko untuk tombol cepat kasir:</small>
  </div>
  <div class="keys" data-columns="2">${EDC_BANKS.map(
    (bank) => safeHtml`<label class="choice" data-tone="brand">
      <input type="checkbox" id="vel-edc-chk-${bank.toLowerCase()}" checked />
      <span>EDC ${bank}</span>
    </label>`,
  )}</div>
</section>`

/**
 * `account` and `terminals` have no wrapper of their own, so the body adds one here. Its `hidden`
 * class goes with the QRIS tab being first, and its id is the one the `edc` tab shows.
 */
export const paymentSettingsDialog = dialog({
  id: ID,
  layer: 60,
  width: 'list',
  title: 'QRIS dan metode bayar',
  subtitle: 'QRIS toko, rekening, dan mesin EDC di kasir',
  tabs: tabBar('payment-settings', [
    {
      text: 'QRIS toko',
      id: 'tab-vel-pay-qris',
      click: 'switch-vel-payment-settings-tab',
      tab: 'qris',
      shows: ['vel-pay-tab-qris-content'],
    },
    {
      text: 'Rekening dan EDC',
      id: 'tab-vel-pay-edc',
      click: 'switch-vel-payment-settings-tab',
      tab: 'edc',
      shows: ['vel-pay-tab-edc-content'],
    },
  ]),
  body: safeHtml`${qris}<div id="vel-pay-tab-edc-content" class="stack hidden">${account}${terminals}</div>`,
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Simpan pengaturan', { tone: 'primary', icon: 'save', click: 'save-vel-qris' })}`,
})
