/*
 * Builds the dialog for repacking bulk stock into retail packs, with a form tab and a history tab.
 * The form pairs two cards made by the same function, one for the product that loses stock and one
 * for the product that gains it, followed by a summary of the planned movement. Typing in either
 * quantity triggers the same summary action, so the preview depends on both sides. The footer with
 * the run button belongs to the form tab and is not listed for the history tab.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { button, numberField } from '../../../markup/controls.js'
import { closeButton, dialog, tabBar } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { productSearch } from '../../../markup/product_search.js'
import { badge, card, figureRow } from '../../../markup/records.js'

const ID = 'vel-modal-repack'

/**
 * What differs between the two cards; the rest of their markup is shared, so a layout change
 * reaches both sides.
 */
interface Side {
  /**
   * Also handed to the product search, so that each card's search is told apart. The closed union
   * rejects a mistyped context at compile time.
   */
  context: 'repack-origin' | 'repack-target'
  step: number
  heading: string
  mark: SafeHtml
  /**
   * Spread straight into `numberField`, so the names here must be options that function accepts.
   */
  quantity: { id: string; label: string; placeholder: string; suffix: string }
  stock: { id: string; label: string }
}

/**
 * `input` and `attributes` come after the spread and therefore win over anything of the same name
 * in `quantity`. The minimum of 1 applies to both sides, as repacking zero units moves nothing; it
 * does not stop someone typing a smaller number. The stock row shows a dash until a product is
 * chosen.
 */
function side({ context, step, heading, mark, quantity, stock }: Side): SafeHtml {
  return card(safeHtml`
    <div class="heading"><h3><span class="step">${step}</span> ${heading}</h3>${mark}</div>
    ${productSearch(context)}
    <div class="columns">
      ${numberField({ ...quantity, input: 'update-repack-summary', attributes: { min: 1, inputmode: 'numeric' } })}
      ${figureRow(stock.label, '-', { id: stock.id })}
    </div>`)
}

/**
 * Counts in bulk units. For one bale split into 40 packs, this field holds 1 and the one in
 * `target` holds 40.
 */
const origin = side({
  context: 'repack-origin',
  step: 1,
  heading: 'Produk asal (stok berkurang)',
  mark: badge('Bahan baku', { tone: 'warn' }),
  quantity: { id: 'repack-qty-origin', label: 'Jumlah bal dipecah', placeholder: '1', suffix: 'Bal' },
  stock: { id: 'repack-origin-stock-val', label: 'Sisa stok asal:' },
})

/**
 * The placeholder is 0, not 1 as on the origin side; it is a hint and leaves the field empty, so
 * the yield has to be entered.
 */
const target = side({
  context: 'repack-target',
  step: 2,
  heading: 'Produk tujuan (stok bertambah)',
  mark: badge('Produk jual', { tone: 'ok' }),
  quantity: { id: 'repack-qty-target', label: 'Hasil kemasan ecer', placeholder: '0', suffix: 'Bungkus' },
  stock: { id: 'repack-target-stock-val', label: 'Stok rak:' },
})

/**
 * Starts with dashes, since nothing can be worked out before both products and quantities are
 * known. The note describes a proportional cost: a bale bought for 100000 that yields 40 packs
 * comes to 2500 a pack.
 */
const summary = safeHtml`<section id="repack-summary-box" class="entry">
  <h3>Simulasi mutasi dan HPP eceran</h3>
  <div>
    ${figureRow('Keluar produk asal', '-', { id: 'repack-summary-out' })}
    ${figureRow('Masuk produk tujuan', '-', { id: 'repack-summary-in' })}
  </div>
  <small class="field-note">HPP per bungkus eceran otomatis dihitung proporsional dari total modal pembelian bal mentah.</small>
</section>`

const form = safeHtml`<div id="repack-tab-content-form" class="stack">
  ${origin}
  <p class="between">${icon('down')}PROSES PACKING ULANG (REPACK)</p>
  ${target}${summary}
</div>`

/**
 * The container starts empty and hidden, so its rows have to be rendered by the time the history
 * tab is shown.
 */
const history = safeHtml`<div id="repack-tab-content-history" class="stack hidden">
  <div class="heading"><h3>Riwayat konversi bal ke eceran</h3><small>Audit mutasi &amp; HPP</small></div>
  <div id="repack-history-container" class="list"></div>
</div>`

/**
 * `footerId` gives the whole footer an id so the form tab can list it in `shows`; the history tab
 * leaves it out, which keeps the run button away from a view with nothing to run. Renaming the id
 * means changing both places.
 */
export const repackDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  width: 'table',
  title: 'Repack bal ke ecer',
  subtitle: 'Pecah stok bal mentah jadi kemasan ecer',
  tabs: tabBar('repack', [
    {
      text: 'Proses repack baru',
      id: 'repack-tab-btn-form',
      click: 'switch-vel-repack-tab',
      tab: 'form',
      shows: ['repack-tab-content-form', 'repack-modal-footer'],
    },
    {
      text: 'Riwayat repack',
      id: 'repack-tab-btn-history',
      click: 'switch-vel-repack-tab',
      tab: 'history',
      shows: ['repack-tab-content-history'],
    },
  ]),
  body: safeHtml`${form}${history}`,
  footerId: 'repack-modal-footer',
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Jalankan repack dan update stok', { tone: 'primary', icon: 'check', click: 'execute-repack-process' })}`,
})
