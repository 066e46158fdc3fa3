/*
 * Holds the fixed markup of the cart and of the cockpit beside it, built once when the module
 * loads. It is put together from small pieces, and the texts in it, such as Rp 0 or 0 item, are
 * only the state of an empty till until the drawing code fills the elements. The ids are the link
 * to that code: cart_cockpit.ts and the tests find elements by them, so a changed id must change
 * there too. Parts that appear in both layouts get an id of their own in each.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { button, iconButton, searchField } from '../../markup/controls.js'
import { dialog } from '../../markup/dialog.js'
import { icon } from '../../markup/icons.js'
import { badge } from '../../markup/records.js'
import { EMPTY_CART_HINTS } from '../../staff/session/till_state.js'
import { emptyCart } from './cart_rows.js'

/**
 * Starts without a member: the label invites to add one, and the button that removes a member is
 * hidden because there is nobody to remove.
 */
const member = safeHtml`<div id="active-member-container">
  <div id="member-input-row" class="search-line">
    ${searchField({
      id: 'pos-member-search-input',
      code: 'number',
      label: 'Nomor HP member',
      icon: 'user',
      placeholder: 'Member: ketik No. HP atau scan kartu',
    })}
    ${button(safeHtml`<span id="active-member-label">+ Member</span>`, {
      id: 'btn-select-member',
      title: 'Cari / Tambah Member',
    })}
    ${button('Lepas', {
      id: 'btn-remove-member',
      tone: 'quiet',
      hidden: true,
      title: 'Hapus Member dari Transaksi',
    })}
  </div>
</div>`

/**
 * The buttons here carry ids ending in -mob; Void has a twin in the cockpit, and both lead to the
 * same request.
 */
const narrowHeader = safeHtml`<header class="cart-header">
  <h2>Keranjang <span id="mobile-cart-header-count">· 0 item</span></h2>
  ${button('Klerk', {
    id: 'btn-klerk-cart-mob',
    tone: 'quiet',
    label: 'Klerk kasir (F8)',
    click: 'open-vel-modal',
    data: { 'modal-id': 'vel-modal-klerk' },
  })}
  ${button('Void', { id: 'btn-void-cart-mob', tone: 'danger' })}
</header>`

/**
 * The lines are drawn into pos-items-table-body, which starts with the hint for an empty cart. The
 * last of the five captions has no text but still holds its column.
 */
const cart = safeHtml`<section class="cart">
  <div class="cart-captions">
    <span>NAMA BARANG</span><span>TIER</span><span>QTY</span><span>TOTAL</span><span></span>
  </div>
  <div id="pos-items-table-body">${emptyCart(EMPTY_CART_HINTS.open)}</div>
  <footer>
    <output id="led-items-count">0 item · 0 pcs</output>
    <span>Diskon <output id="cart-discount-val">Rp 0</output></span>
  </footer>
</section>`

/**
 * The section stands in the cart and in the cockpit at once, so each copy needs three ids of its
 * own.
 */
interface QuickProductIds {
  card: string
  list: string
  settings: string
}

/** Four products that one tap puts into the cart. */
function quickProducts({ card, list, settings }: QuickProductIds): SafeHtml {
  return safeHtml`<section id="${card}" class="quick-products">
    <header><h3>PRODUK CEPAT</h3>${button('Atur favorit', { id: settings, tone: 'quiet' })}</header>
    <div id="${list}"><p>Memuat produk cepat...</p></div>
  </section>`
}

/**
 * Part of the cart's markup alone, although the settings buttons of both quick product sections
 * concern it: a second copy would repeat its ids. The button that clears the search is hidden
 * because the field starts empty.
 */
const favourites = dialog({
  id: 'pos-quick-fav-modal',
  layer: 65,
  onScan: 'pick',
  phone: 'bottom',
  modalBackdrop: true,
  backdropClose: true,
  title: 'Atur produk favorit',
  subtitle: 'Pilih hingga 4 produk untuk akses cepat 1-ketuk di kasir',
  headerActions: safeHtml`
    ${badge('0 / 4 dipilih', { id: 'pos-quick-fav-count-badge' })}
    ${iconButton('close', 'Tutup', { id: 'btn-close-quick-fav-modal' })}`,
  body: safeHtml`
    ${searchField({
      id: 'pos-quick-fav-search',
      label: 'Cari produk favorit',
      placeholder: 'Cari nama produk atau barcode...',
      actions: iconButton('close', 'Hapus pencarian', { id: 'btn-clear-quick-fav-search', hidden: true }),
    })}
    <div id="pos-quick-fav-list" class="list"></div>`,
  footer: safeHtml`
    ${button('Reset', { id: 'btn-reset-quick-favs' })}
    ${button('Selesai', { id: 'btn-done-quick-fav-modal', tone: 'primary' })}`,
})

/**
 * The dialog lies inside this root, so a page that shows only the cockpit has no place to choose
 * favourites.
 */
export const cartMarkup = safeHtml`<div id="cart-table-root">
  ${member}${narrowHeader}${cart}
  ${quickProducts({
    card: 'pos-quick-products-mob',
    list: 'pos-quick-products-mob-list',
    settings: 'btn-toggle-quick-favs-mob',
  })}
  ${favourites}
</div>`

/**
 * The three amounts below the total explain it: subtotal, discount and tax each have their own
 * output, so they can be redrawn without replacing the section.
 */
const totals = safeHtml`<section class="totals">
  <header>
    <h2>TOTAL BELANJA</h2>
    <span class="dot" data-desktop-shift-dot="1"></span><span data-desktop-shift-label="1">Kasir Aktif</span>
  </header>
  <output id="led-total-amount">Rp 0</output>
  <dl>
    <div><dt>Subtotal</dt><dd id="led-subtotal-amount">Rp 0</dd></div>
    <div><dt>Diskon</dt><dd id="led-discount-amount">Rp 0</dd></div>
    <div><dt>Pajak</dt><dd id="led-tax-amount">Rp 0</dd></div>
  </dl>
</section>`

/**
 * Each pair is the value for the code and the text for the cashier. The value has no dots, because
 * Number('50.000') would be 50 and not fifty thousand; "exact" stands for paying the precise sum.
 */
const TENDERS = [
  ['exact', 'Uang Pas'],
  ['50000', '50.000'],
  ['70000', '70.000'],
  ['100000', '100.000'],
] as const

/** These keys for cash work but stay hidden: the checkout shows its own. */
const quickTenders = safeHtml`<div class="hidden">${TENDERS.map(([tender, text]) =>
  button(text, { class: 'btn-quick-tender', data: { tender } }),
)}</div>`

/** The pay button takes its look from `data-state`: `ready`, `idle` with an empty cart, `shift-closed`, or `signed-out`. */
export function payButton(id: string, key: SafeHtml | string = ''): SafeHtml {
  return safeHtml`<button type="button" id="${id}" class="kl-pay-btn btn-shift-closed" data-state="shift-closed">
    ${icon('lock')}<span>Buka shift &amp; mulai jualan</span>${key}
  </button>`
}

/**
 * The badge on the park button starts hidden and can say a fixed 1, since no more than one cart
 * can be parked. The label before it has its own id because it changes to Unpending while a cart
 * waits.
 */
export const cockpitMarkup = safeHtml`<div id="cart-cockpit-root">
  ${totals}
  ${quickProducts({
    card: 'pos-quick-products-card',
    list: 'pos-quick-products-grid',
    settings: 'btn-toggle-quick-favs',
  })}
  ${quickTenders}
  <div class="cockpit-actions">
    ${button(
      safeHtml`<span id="f4-pending-label">Pending</span>
        ${badge('1', { id: 'pending-cart-badge-desktop', tone: 'warn', hidden: true })} <kbd>F4</kbd>`,
      { id: 'f4-pending-btn', once: true },
    )}
    ${button(safeHtml`Void <kbd>F5</kbd>`, { id: 'btn-void-cart-desktop', tone: 'danger' })}
    ${payButton('btn-main-pay-desktop', safeHtml`<kbd>F12</kbd>`)}
  </div>
</div>`
