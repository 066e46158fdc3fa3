/*
 * Builds the summary section of the owner page once, when the module loads, as fixed markup that
 * holds no real figures yet. Values that change later start as a zero or a "nothing yet" text
 * under an id of their own, so those ids are the contract with whatever updates them. Small
 * helpers shape the rows, panels and links, and the constants built with them are joined at the
 * end into one section. The constants are evaluated from top to bottom, so each has to stand above
 * the one that uses it.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import type { Content } from '../../markup/controls.js'
import { badge, figureRow, statTile } from '../../markup/records.js'
import { PAYMENT_GROUPS, type PaymentGroup } from '../figures/payment_mix.js'
import { does, moreLink } from '../ui/controls.js'
import { section } from './section.js'

export const NO_SALES = 'Belum ada data penjualan pada periode ini.'

/**
 * `goesTo('section-so-history')` yields the action `scroll-to-section` with that id as
 * `section-id`. The target is a plain string here, so renaming a section means searching for its
 * id in these calls too.
 */
const goesTo = (id: string) => does('scroll-to-section', { 'section-id': id })
/**
 * Wraps a text in a span with an id, so that a single figure inside a longer line can be replaced
 * without redrawing the line.
 */
const value = (id: string, text: string) => safeHtml`<span id="${id}">${text}</span>`

/**
 * The trend starts with seven empty bars. `fill` repeats one and the same fragment, which works
 * because the bars carry no id.
 */
const hero = safeHtml`<article class="card hero">
  <div>
    <h2>TOTAL OMZET (NET)</h2>
    <output id="kpi-omzet">Rp 0</output>
    <p class="together">${badge('Net Penjualan', { id: 'kpi-omzet-sub', tone: 'ok' })}<small id="kpi-omzet-label">Gross Revenue</small></p>
  </div>
  <div class="trend">
    <p>${value('owner-hero-readout-date', 'Tren 30 hari')}<output id="owner-hero-readout-val">Rata-rata Rp 0/hr</output></p>
    <div id="owner-hero-bars" role="img" aria-label="Grafik Omzet Interaktif">${Array(7).fill(safeHtml`<i></i>`)}</div>
    <p>${value('owner-hero-bar-from', '30 hari lalu')}${value('owner-hero-bar-to', 'Hari ini')}</p>
  </div>
</article>`

const keyFigures = safeHtml`<div class="key-figures">
  ${statTile('LABA BERSIH', 'Rp 0', { id: 'kpi-profit', foot: safeHtml`<span>Margin ${value('kpi-margin-pct', '0%')}</span>` })}
  ${statTile('STRUK', '0 Struk', { id: 'kpi-transactions', foot: safeHtml`<span>Terjual ${value('kpi-items-sold', '0 pcs')}</span>` })}
  ${statTile('RETUR', 'Rp 0', { id: 'kpi-refund-amount', foot: safeHtml`${value('kpi-retur-count', '0 retur')}${moreLink('Lihat', goesTo('section-returns-history'))}` })}
  ${statTile('SELISIH SO', 'Rp 0', { id: 'kpi-so-diff-amount', foot: safeHtml`${value('kpi-so-unit-diff', 'Audit (0 SO)')}${moreLink('Audit', goesTo('section-so-history'))}` })}
</div>`

/**
 * The footer goes in as it is, so it has to bring the `panel-foot` class itself, as `panelLink`
 * and the paragraph in `payments` do.
 */
function panel(heading: string, body: SafeHtml, footer: SafeHtml): SafeHtml {
  return safeHtml`<article class="card panel"><h2>${heading}</h2><div>${body}</div>${footer}</article>`
}

/**
 * `figure` takes plain text where it is fixed, such as "Top 10 ›", or a `value` fragment where the
 * number has to be found again by its id.
 */
function panelLink(sectionId: string, text: string, figure: Content): SafeHtml {
  return safeHtml`<button type="button" class="panel-foot"${controlAttributes(goesTo(sectionId))}><span>${text}</span><b>${figure}</b></button>`
}

/**
 * The ids come from the group: `cash` gives `payment-cash-row`, `payment-cash-pct` and
 * `payment-cash-nominal`. Only the `kasbon` row starts hidden. With a `noteId` the row also gets
 * an empty, hidden paragraph for a remark; without one there is no such element to look up.
 */
function paymentRow(group: PaymentGroup, name: string, noteId?: string): SafeHtml {
  return safeHtml`<div id="payment-${group}-row" class="${group === 'kasbon' ? 'payment hidden' : 'payment'}" data-group="${group}">
    <span><i class="dot"></i>${name}</span><small id="payment-${group}-pct">0%</small>
    <output id="payment-${group}-nominal">Rp 0</output>${noteId ? safeHtml`<p id="${noteId}" class="hidden"></p>` : ''}
  </div>`
}

const bestSellers = panel(
  'Produk terlaris',
  safeHtml`<div id="owner-ring-top5-list" class="ranking"><p>${NO_SALES}</p></div>`,
  panelLink('section-top10-products', 'Lihat semua peringkat', 'Top 10 ›'),
)

/**
 * The bar takes its parts from `PAYMENT_GROUPS`, but the rows are written out one by one because
 * their names and notes differ. A new group therefore gets its part of the bar by itself and needs
 * a `paymentRow` call here.
 */
const payments = panel(
  'Metode pembayaran',
  safeHtml`<div class="payment-bar">${PAYMENT_GROUPS.map((group) => safeHtml`<i id="payment-bar-${group}" data-group="${group}"></i>`)}</div>
    ${paymentRow('cash', 'Tunai', 'payment-cash-dp-note')}${paymentRow('qris', 'QRIS')}${paymentRow('transfer', 'Transfer')}
    ${paymentRow('kasbon', 'Piutang kasbon', 'payment-kasbon-sub-note')}
    ${figureRow(value('payment-point-label', 'Tukar Poin Member'), '-Rp 0', { id: 'payment-point-nominal', rowId: 'payment-point-summary', hidden: true })}`,
  safeHtml`<p class="panel-foot"><span>Rata-rata / struk</span><output id="kpi-basket-size">Rp 0</output></p>`,
)

const stockValue = panel(
  'Nilai stok',
  safeHtml`${figureRow('Nilai modal (HPP)', 'Rp 0', { id: 'owner-ring-asset-cost' })}
    ${figureRow('Potensi penjualan', 'Rp 0', { id: 'owner-ring-asset-retail' })}
    ${figureRow('Proyeksi laba', 'Rp 0', { id: 'owner-ring-asset-profit', tone: 'ok', strong: true })}`,
  panelLink('section-low-stock', 'Perlu kulakan (≤ 5 pcs)', value('kpi-low-stock-count', '0 Produk')),
)

const expenses = safeHtml`<article id="section-owner-expenses-strip" class="card ledger">
  <div>
    <h2>Pengeluaran lain-lain ${badge('Biaya OPEX · Dari Laci Potong Laba')}</h2>
    <small id="owner-ring-expense-meta">Belum ada pengeluaran operasional pada periode ini</small>
  </div>
  <p><output id="owner-ring-expense-total">Rp 0</output></p>
  ${moreLink('Lihat rincian', does('open-owner-expenses-modal'))}
</article>`

/**
 * The overdue badge is hidden at first, so its "0 jatuh tempo" stays out of sight until it is both
 * filled and shown.
 */
const debts = safeHtml`<article id="section-owner-kasbon-strip" class="card ledger">
  <div>
    <h2>Kasbon &amp; piutang pelanggan ${badge('0 jatuh tempo', { id: 'owner-ring-kasbon-overdue-badge', tone: 'bad', hidden: true })}</h2>
    <small id="owner-ring-kasbon-meta">Belum ada piutang kasbon aktif</small>
  </div>
  <p><output id="owner-ring-kasbon-total">Rp 0</output><small>Sisa piutang aktif</small></p>
  ${moreLink('Lihat rincian', does('open-owner-kasbon-modal'))}
</article>`

/**
 * Starts folded, since `details` has no `open` attribute. Each canvas has a div to itself, because
 * a responsive chart takes its size from the parent element.
 */
const analytics = safeHtml`<details id="owner-analytics-details" class="card">
  <summary><h2>Grafik tren omzet per jam &amp; operasional</h2><span class="more-link">Detail ›</span></summary>
  <div class="stack">
    <div class="tiles">
      ${statTile('DSI RATA-RATA', '0.0 Hari', { id: 'kpi-store-dsi', foot: value('kpi-dsi-status', 'Ketahanan') })}
      ${statTile('TERIMA BARANG', '0 LPB', { id: 'kpi-lpb-count', foot: value('kpi-lpb-value', 'Rp 0') })}
      ${statTile('REPACK STOK', '0 Repack', { id: 'kpi-repack-count', foot: value('kpi-repack-value', 'Rp 0') })}
      ${statTile('MEMBER TOKO', '0 Member', { id: 'kpi-member-count', foot: value('kpi-member-points', '0 Poin') })}
    </div>
    <div class="charts">
      <figure>
        <figcaption>Grafik tren omzet per jam (24 jam) ${badge('Puncak: -', { id: 'revenue-chart-peak-badge', tone: 'brand' })}</figcaption>
        <div><canvas id="revenueChart"></canvas></div>
      </figure>
      <figure><figcaption>Proporsi pembayaran</figcaption><div><canvas id="paymentMethodChart"></canvas></div></figure>
    </div>
  </div>
</details>`

export const OWNER_KPI_AND_FILTERS_SAFE_HTML = section(
  'section-overview-summary',
  safeHtml`<div class="hero-row">${hero}${keyFigures}</div>
    <div class="panels">${bestSellers}${payments}${stockValue}</div>
    <div class="halves">${expenses}${debts}</div>
    ${analytics}`,
)
