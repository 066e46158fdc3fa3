/*
 * Builds the dialog for automatic receipt discounts, sales tax and promotions on single products.
 * Two tabs split the work: the first gathers discount and tax into one group of settings saved by
 * a single footer button, the second adds product promotions one at a time from inside its pane.
 * The cards are composed on import and carry starting text only. Current settings and running
 * promotions are to be filled in through the element ids.
 */
import { safeHtml } from '../../../domain/index.js'
import {
  button,
  dateField,
  numberField,
  priceField,
  selectField,
  switchField,
  textField,
} from '../../../markup/controls.js'
import { closeButton, closeIcon, dialog, footerPart, tabBar } from '../../../markup/dialog.js'
import { productSearch } from '../../../markup/product_search.js'
import { badge, card } from '../../../markup/records.js'
import { tillSettingsNote } from './till_settings_note.js'

const ID = 'vel-modal-discount-tax'

/**
 * One value field serves both discount types, which is why it accepts decimals through step 'any'
 * and has no upper limit. With 'percent' a 5 takes Rp 5.000 off a Rp 100.000 receipt, while with
 * 'fixed' the same cut is entered as 5000. A limit of 100 would suit the first type and break the
 * second. A minimum purchase of 0 means the discount applies to any transaction.
 */
const discount = card(safeHtml`
  ${switchField({
    id: 'vel-dt-disc-enabled',
    text: 'Diskon Otomatis Nota',
    note: 'Otomatis memotong total belanja di kasir sesuai syarat',
  })}
  <div class="columns">
    ${selectField({
      id: 'vel-dt-disc-type',
      label: 'Tipe Potongan',
      choices: [
        { value: 'percent', text: 'Persen (%)' },
        { value: 'fixed', text: 'Nominal (Rp)' },
      ],
    })}
    ${priceField({
      id: 'vel-dt-disc-value',
      label: 'Nilai Diskon',
      placeholder: 'Contoh: 5 atau 5000',
      attributes: { min: 0, step: 'any' },
    })}
    ${priceField({
      id: 'vel-dt-disc-min',
      label: 'Minimal Belanja (Rp)',
      placeholder: '0 = semua transaksi',
      attributes: { min: 0, step: 1000 },
    })}
    ${textField({
      id: 'vel-dt-disc-label',
      label: 'Label di Struk',
      placeholder: 'Diskon Promo',
      attributes: { maxlength: 28 },
    })}
  </div>
  ${switchField({ id: 'vel-dt-disc-member-only', text: 'Hanya berlaku jika pelanggan memilih Member' })}`)

/**
 * The rate is always a percentage, so unlike the discount it can be capped at 100. Steps of 0.5
 * let the browser accept 11 or 10.5 but treat 11.25 as a mismatch. Going by the option texts, 11%
 * on Rp 100.000 bills Rp 111.000 in EXCLUSIVE mode and still Rp 100.000 in INCLUSIVE mode, where
 * the tax is already within the shelf price.
 */
const tax = card(safeHtml`
  ${switchField({
    id: 'vel-dt-tax-enabled',
    text: 'Pajak Penjualan (PPN / PB1)',
    note: 'Nonaktifkan (0%) jika toko UMKM non-PKP',
  })}
  <div class="columns">
    ${numberField({
      id: 'vel-dt-tax-percent',
      label: 'Tarif Pajak (%)',
      placeholder: 'Contoh: 11',
      attributes: { min: 0, max: 100, step: 0.5 },
    })}
    ${textField({
      id: 'vel-dt-tax-label',
      label: 'Nama Pajak',
      placeholder: 'PPN',
      attributes: { maxlength: 16 },
    })}
  </div>
  ${selectField({
    id: 'vel-dt-tax-mode',
    label: 'Mode Perhitungan Pajak',
    choices: [
      { value: 'EXCLUSIVE', text: 'Exclusive — Pajak ditambahkan di akhir total belanja' },
      { value: 'INCLUSIVE', text: 'Inclusive — Harga rak sudah termasuk pajak (tidak menambah tagihan)' },
    ],
  })}`)

/**
 * The product list holds just its prompt entry at first, so products have to be added to the
 * select by id before one can be chosen there. As with the receipt discount, the value is read
 * according to the type beside it, so it has no upper limit. The end date may be left blank.
 */
const promoForm = card(
  safeHtml`<small class="field-note">Hanya berlaku di harga ecer (Tier A) — tidak menumpuk dengan harga grosir Tier B/C.</small>
    ${productSearch('item-promo')}
    ${selectField({
      id: 'vel-dt-promo-product-select',
      label: 'Produk',
      choices: [{ value: '', text: '-- Pilih Produk --' }],
    })}
    <div class="columns">
      ${selectField({
        id: 'vel-dt-promo-type',
        label: 'Tipe Diskon',
        choices: [
          { value: 'percent', text: 'Persen (%)' },
          { value: 'fixed', text: 'Potongan (Rp)' },
        ],
      })}
      ${priceField({
        id: 'vel-dt-promo-value',
        label: 'Nilai Diskon',
        placeholder: 'Contoh: 10 atau 2000',
        attributes: { min: 0, step: 'any' },
      })}
      ${dateField({ id: 'vel-dt-promo-end', label: 'Berlaku Sampai (Opsional)' })}
    </div>
    <div class="form-end">
      ${button('+ Pasang Promo Produk', { tone: 'primary', click: 'save-vel-item-promo' })}
    </div>`,
  { heading: 'Pasang Promo Item Tertentu' },
)

/**
 * The starting state is consistent with no promotions: the list shows its empty message, the clear
 * button is hidden and the tab's badge reads 0. Code that fills the list has to bring these three
 * along together.
 */
const promos = safeHtml`<section class="stack">
  <div class="heading">
    <h3>Produk Sedang Promo</h3>
    ${button('Matikan semua', {
      id: 'btn-clear-all-item-promos',
      tone: 'danger',
      hidden: true,
      click: 'clear-all-vel-item-promos',
    })}
  </div>
  <div id="vel-dt-promo-list" class="list"><small class="field-note">Belum ada produk yang diberi promo khusus.</small></div>
</section>`

/**
 * A tab here switches a pane and a footer part, so both ids belong in its shows list. Leaving out
 * the footer would keep the settings' save button under the promotions, which are saved by their
 * own button in the pane and need only a close button below. The hidden flags on the second pane
 * and second footer part must agree.
 */
export const discountTaxDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  title: 'Diskon & Pajak',
  subtitle: 'Aturan diskon otomatis nota & PPN/PB1 (terkunci dari kasir)',
  headerActions: closeIcon(ID, 'close-vel-modal', 'Tutup modal diskon dan pajak'),
  tabs: tabBar('discount-tax', [
    {
      text: 'Diskon Nota & Pajak',
      id: 'vel-dt-tab-btn-global',
      click: 'switch-vel-dt-tab',
      tab: 'global',
      shows: ['vel-dt-pane-global', 'vel-dt-footer-global'],
    },
    {
      text: safeHtml`Promo Per Produk ${badge('0', { id: 'vel-dt-promo-count-badge' })}`,
      id: 'vel-dt-tab-btn-item-promo',
      click: 'switch-vel-dt-tab',
      tab: 'item-promo',
      shows: ['vel-dt-pane-item-promo', 'vel-dt-footer-item-promo'],
    },
  ]),
  body: safeHtml`
    <div id="vel-dt-pane-global" class="stack">${tillSettingsNote}${discount}${tax}</div>
    <div id="vel-dt-pane-item-promo" class="stack hidden">${tillSettingsNote}${promoForm}${promos}</div>`,
  footer: safeHtml`
    ${footerPart(
      'vel-dt-footer-global',
      safeHtml`${closeButton('Batal', ID, 'close-vel-modal')}
      ${button('Simpan Pengaturan', { tone: 'primary', icon: 'save', click: 'save-vel-discount-tax' })}`,
    )}
    ${footerPart('vel-dt-footer-item-promo', closeButton('Tutup', ID, 'close-vel-modal'), { hidden: true })}`,
})
