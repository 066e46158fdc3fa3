/*
 * Builds the payment dialog: the total, an optional block for member points, the tabs for the
 * method, one section per method and the button that completes the sale. Cash is the method shown
 * at the start; the other sections are in the page but hidden. Controls send an action name with a
 * small data value such as an amount, a bank or a number of days, and the results go into the
 * outputs by id.
 */
import { EDC_BANKS, type PaymentKind, type SafeHtml, safeHtml } from '../../../domain/index.js'
import {
  button,
  dateField,
  fieldGroup,
  group,
  keys,
  moneyField,
  numberField,
  phoneField,
  textField,
} from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { type IconName, icon } from '../../../markup/icons.js'
import { badge, figureRow, notice } from '../../../markup/records.js'

/**
 * The footer's close button gets the same constant as the dialog, so it cannot name another one.
 */
const ID = 'modal-checkout'

const total = safeHtml`<div class="checkout-total">
  <span>TOTAL YANG HARUS DIBAYAR</span>
  <output id="checkout-grand-total">Rp 0</output>
  <small id="checkout-split-subtext" class="hidden"></small>
</div>`

/**
 * Stands outside the method sections, so points can lower the bill whichever tab is chosen. The
 * two quick buttons share one action and differ by the words max and reset. The min and step of
 * the field mark a value as invalid but do not stop anybody from typing it, so the handler still
 * has to check the range.
 */
const points = safeHtml`<section id="checkout-member-points-box" class="card hidden">
  <div class="heading">
    <h3>Poin member pelanggan</h3>
    ${badge('1 Poin = Rp 1', { id: 'checkout-member-rate-badge', tone: 'brand' })}
  </div>
  <p id="checkout-member-name-balance">Member: -</p>
  <small id="checkout-member-min-redeem-note" class="field-note hidden"></small>
  ${numberField({
    id: 'checkout-redeem-points-input',
    label: 'Tukar poin untuk bayar:',
    suffix: 'poin',
    placeholder: '0',
    input: 'points-redeem-change',
    attributes: { min: 0, step: 1, inputmode: 'numeric' },
  })}
  ${group(
    button('Tukar maksimal', { click: 'set-quick-redeem-points', data: { points: 'max' } }),
    button('Batal (0)', { click: 'set-quick-redeem-points', data: { points: 'reset' } }),
  )}
  <div>
    ${figureRow('Potongan poin', '-Rp 0', { id: 'checkout-point-discount-display' })}
    ${figureRow('Sisa tagihan bayar', 'Rp 0', { id: 'checkout-payable-after-points', strong: true })}
  </div>
</section>`

/**
 * Points are left out of the type because they have a block of their own and no tab. The type does
 * not demand that every other kind is listed: a new kind of payment gets no tab until a row is
 * added here.
 */
const METHODS: readonly [method: Exclude<PaymentKind, 'points'>, text: string, icon: IconName][] = [
  ['cash', 'Tunai', 'cash'],
  ['qris', 'QRIS', 'qr'],
  ['transfer', 'EDC / Transfer', 'card'],
  ['kasbon', 'Kasbon', 'kasbon'],
]

/**
 * Each tab finds its section by name: the method qris controls qris-payment-section. A new method
 * therefore needs a section with a matching id. The first row is the selected one, and the cash
 * section is the only one not hidden, so moving another method to the front means moving the
 * hidden class too.
 */
const methods = safeHtml`<div class="keys method-tabs" data-columns="4" role="tablist" data-tabs="payment">${METHODS.map(
  ([method, text, name], index) => safeHtml`<button type="button" role="tab" id="tab-method-${method}"
    data-tab="${method}" aria-selected="${index === 0}" aria-controls="${method}-payment-section"
    data-pos-action="select-payment-method" data-method="${method}">
    ${icon(name)}<span>${text}</span></button>`,
)}</div>`

/**
 * The amount is text for the handler and comes in two forms: "+2k" and "+5k" carry a plus sign and
 * a k, while from 10.000 on it is plain digits without the dot of the label.
 */
const NOTES: readonly [text: string, amount: string][] = [
  ['2.000', '+2k'],
  ['5.000', '+5k'],
  ['10.000', '10000'],
  ['20.000', '20000'],
  ['50.000', '50000'],
  ['100.000', '100000'],
  ['200.000', '200000'],
]

function cashKey(text: string, amount: string): SafeHtml {
  return button(text, { size: 'l', click: 'set-quick-cash', data: { amount } })
}

/**
 * The keys and the reset button share set-quick-cash, so its handler also has to understand the
 * words exact and clear. With the exact key in front, the seven notes make eight keys, which fill
 * two rows of four.
 */
const cash = safeHtml`<section id="cash-payment-section" class="stack">
  ${moneyField({
    id: 'cash-received-input',
    class: 'amount',
    label: 'Uang diterima dari pembeli',
    input: 'cash-input-change',
    actions: button('Reset', { tone: 'quiet', click: 'set-quick-cash', data: { amount: 'clear' } }),
  })}
  ${keys(4, cashKey('Uang pas', 'exact'), ...NOTES.map(([text, amount]) => cashKey(text, amount)))}
  <div id="checkout-change-card" class="strip change-card" data-tone="ok" aria-live="polite">
    <span id="checkout-change-status">KEMBALIAN</span><output id="checkout-change-amount" class="amount">Rp 0</output>
  </div>
</section>`

/**
 * The image and the placeholder share one frame. The image starts hidden and the placeholder
 * visible, so a store without an uploaded code sees the hint instead of a broken picture.
 */
const qris = safeHtml`<section id="qris-payment-section" class="stack qris hidden">
  <h3 id="checkout-qris-title">QRIS Toko</h3>
  <output id="checkout-qris-amount" class="amount">Rp 0</output>
  <div id="checkout-qris-container" class="code-frame">
    <img id="checkout-qris-img" class="hidden" alt="QRIS Toko" />
    <div id="checkout-qris-placeholder">
      ${icon('qr')}<span>QRIS toko belum diunggah (atur di Menu VEL → QRIS &amp; Bayar)</span>
    </div>
  </div>
  <small id="checkout-qris-badges">BCA • Mandiri • BRI • BNI • GoPay • OVO • DANA • ShopeePay</small>
  <div id="checkout-qris-note">${notice(
    'Minta pembeli scan kode QR dengan aplikasi e-wallet atau m-banking, lalu pastikan notifikasi pembayaran masuk sebelum menekan Selesai.',
  )}</div>
</section>`

/**
 * Lainnya goes last because the first chip starts pressed. Were it first, it would be pressed
 * while the box for the bank's own name is still hidden.
 */
const BANK_CHIPS = [...EDC_BANKS, 'Lainnya']

const edc = safeHtml`<div id="checkout-sub-edc-box" class="stack">
  <div class="amount-line">
    <span>Gesek atau tap kartu debit/kredit di mesin EDC</span><output id="checkout-edc-amount" class="amount">Rp 0</output>
  </div>
  ${fieldGroup(
    'Pilih bank mesin EDC',
    safeHtml`<div id="edc-bank-chips-container" class="keys" data-columns="3">${BANK_CHIPS.map((bank, index) =>
      button(bank, { class: 'edc-bank-chip', pressed: index === 0, click: 'select-edc-bank', data: { bank } }),
    )}</div>`,
  )}
  <div id="checkout-custom-edc-bank-box" class="hidden">${textField({
    id: 'checkout-edc-custom-bank',
    label: 'Nama bank / kartu lainnya',
    placeholder: 'Contoh: SeaBank / Bank Jateng / Danamon',
    input: 'custom-edc-bank',
  })}</div>
  ${textField({
    id: 'checkout-edc-ref',
    label: 'Nomor referensi / approval code',
    optional: true,
    placeholder: 'Contoh: 482910 (cek struk kertas EDC)',
    input: 'edc-ref',
  })}
</div>`

/**
 * Hidden by itself as well as by the section around it; both have to be revealed before the
 * account details appear.
 */
const transfer = safeHtml`<div id="checkout-sub-transfer-box" class="stack hidden">
  <div>
    ${figureRow('Bank', 'BCA', { id: 'checkout-bank-name' })}
    <div class="row">
      <span>No. rekening</span>
      <span class="together">
        <output id="checkout-bank-acc">-</output>${button('Salin', {
          id: 'btn-copy-transfer-account',
          icon: 'copy',
          click: 'copy-transfer-account',
        })}
      </span>
    </div>
    ${figureRow('Atas nama', '-', { id: 'checkout-bank-holder' })}
    ${figureRow('Nominal', 'Rp 0', { id: 'checkout-transfer-amount', strong: true })}
  </div>
  ${notice('Pastikan dana sudah masuk ke rekening toko sebelum menekan Selesai.', { tone: 'warn', icon: 'warning' })}
</div>`

/**
 * One tab serves two ways of paying, so the transfer method opens on the EDC machine. The pressed
 * button and the visible box have to agree at the start: EDC is pressed and shown, transfer is
 * neither.
 */
const edcOrTransfer = safeHtml`<section id="transfer-payment-section" class="stack hidden">
  ${keys(
    2,
    button('Mesin EDC (Kartu)', {
      id: 'btn-sub-edc',
      icon: 'card',
      pressed: true,
      click: 'switch-edc-transfer-mode',
      data: { mode: 'edc' },
    }),
    button('Transfer Bank', {
      id: 'btn-sub-transfer',
      icon: 'bank',
      pressed: false,
      click: 'switch-edc-transfer-mode',
      data: { mode: 'transfer' },
    }),
  )}
  ${edc}${transfer}
</section>`

/**
 * Name and phone are marked as required, while down payment, due date and note are optional. The
 * quick keys count in days: "+7 hr" sends days 7, not hours. The two rows at the end part the sum
 * into cash taken now and debt left over, and both start at Rp 0.
 */
const kasbon = safeHtml`<section id="kasbon-payment-section" class="stack hidden">
  <div class="columns">
    ${textField({
      id: 'checkout-kasbon-name',
      label: 'Nama pelanggan',
      required: true,
      placeholder: 'Contoh: Ibu Sari',
      attributes: { autocomplete: 'off' },
    })}
    ${phoneField({
      id: 'checkout-kasbon-phone',
      label: 'No. WhatsApp',
      required: true,
      placeholder: '08xxxxxxxxxx',
    })}
    ${moneyField({
      id: 'checkout-kasbon-dp',
      label: 'Uang muka / DP tunai',
      optional: true,
      note: 'Masuk ke kas laci shift',
      input: 'kasbon-dp-change',
    })}
    ${dateField({ id: 'checkout-kasbon-due', label: 'Jatuh tempo', optional: true })}
  </div>
  ${fieldGroup(
    'Tempo cepat',
    keys(3, ...[7, 14, 30].map((days) => button(`+${days} hr`, { click: 'set-kasbon-due-days', data: { days } }))),
  )}
  ${textField({
    id: 'checkout-kasbon-note',
    label: 'Catatan',
    optional: true,
    placeholder: 'Contoh: Ambil barang warung, bayar akhir pekan',
  })}
  <div>
    ${figureRow('DP tunai masuk laci', 'Rp 0', { id: 'checkout-kasbon-dp-summary' })}
    ${figureRow('Sisa piutang kasbon', 'Rp 0', { id: 'checkout-kasbon-remaining-summary', strong: true })}
  </div>
</section>`

/**
 * The total and the points come before the tabs, as they hold for every method. One button
 * completes the sale for all tabs, so its handler has to find out which method is selected.
 */
export const checkoutDialog = dialog({
  id: ID,
  layer: 50,
  phone: 'bottom',
  modalBackdrop: true,
  noPrint: true,
  title: 'Pembayaran',
  body: safeHtml`${total}${points}${methods}${cash}${qris}${edcOrTransfer}${kasbon}`,
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-modal')}
    ${button('Selesai dan cetak struk', {
      id: 'btn-process-payment',
      tone: 'pay',
      size: 'l',
      icon: 'check',
      click: 'process-payment',
    })}`,
})
