/*
 * Builds the dialog for closing a cashier's shift. The cashier enters the counted cash first, and
 * the section with the expected amount and the difference stays hidden at the start, so the count
 * is made without seeing the target. Submitting is one action, and printing or starting a new
 * shift belong to a separate footer part for the result. Two banners cover the cases where closing
 * is not possible or has already happened. A second tab lists earlier closings.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, moneyField, textField } from '../../../markup/controls.js'
import { closeButton, dialog, footerPart, tabBar } from '../../../markup/dialog.js'
import { badge, card, figureRow, notice, statTile } from '../../../markup/records.js'

const ID = 'vel-modal-klerk'
/**
 * Shared between the submit button and the fields that press it on Enter, so the two cannot drift
 * apart.
 */
const SUBMIT = 'btn-submit-klerk'

/**
 * Spread into both input fields. It passes the submit button's id as the target, so Enter is
 * routed to the same button as a click and needs no submit path of its own.
 */
const onEnter = { enter: 'press-target', data: { 'target-id': SUBMIT } } as const

const session = card(safeHtml`<div>
  ${figureRow('Kasir aktif', '-', { id: 'vel-klerk-nik-name' })}
  ${figureRow('Shift kerja', '-', { id: 'vel-klerk-shift-name' })}
  ${figureRow('Modal awal laci', 'Rp 0', { id: 'vel-klerk-initial-val' })}
  ${figureRow('Terminal', '-', { id: 'vel-klerk-terminal-val' })}
</div>`)

/**
 * Title and description are empty, so the code that reveals the banner must fill both first or an
 * empty box appears.
 */
const alreadyClosed = notice(
  safeHtml`<strong id="klerk-already-closed-title"></strong><p id="klerk-already-closed-desc"></p>`,
  { id: 'klerk-already-closed-banner', hidden: true, tone: 'info', icon: 'lock' },
)

/**
 * The heading and the advice are fixed, while the badge and the description depend on what is
 * still open and are filled in before the banner is shown.
 */
const pending = notice(
  safeHtml`<div class="heading">
      <strong>Tidak dapat tutup shift kasir</strong>${badge('', { id: 'klerk-pending-trans-badge', tone: 'bad' })}
    </div>
    <p id="klerk-pending-trans-desc"></p>
    <p>Kembali ke kasir untuk menyelesaikan pembayaran atau mengosongkan keranjang terlebih dahulu.</p>`,
  { id: 'klerk-pending-trans-banner', hidden: true, tone: 'bad', icon: 'warning' },
)

/**
 * The amount is the sales cash to be handed over, without the opening float, which stays in the
 * drawer. With a float of Rp 200.000 and Rp 700.000 in the drawer, the cashier enters 500000.
 * Entering the full drawer would show up as a surplus equal to the float.
 */
const count = safeHtml`<section id="klerk-input-section" class="stack">
  ${moneyField({
    id: 'klerk-input-nominal',
    class: 'amount',
    label: 'Total fisik uang setoran, tanpa modal kasir',
    note: 'Hitung fisik uang tunai hasil penjualan yang akan disetor. Modal awal laci tetap ditinggal di laci.',
    input: 'klerk-input-format',
    ...onEnter,
  })}
  ${textField({
    id: 'klerk-input-notes',
    label: 'Catatan kasir',
    optional: true,
    placeholder: 'Contoh: Ada uang kembalian sobek Rp 2.000 / laci aman...',
    ...onEnter,
  })}
</section>`

/** Rows that stay hidden until they have an amount. */
const CASH_MOVEMENTS = [
  ['Pelunasan kasbon tunai (+)', 'klerk-result-kasbon-cashin'],
  ['Retur supplier tunai (+)', 'klerk-result-supret-cashin'],
  ['Retur tunai refund (-)', 'klerk-result-refunds'],
  ['Tarik kas laci / drop (-)', 'klerk-result-cashdrop'],
  ['Pengeluaran laci / OPEX (-)', 'klerk-result-expense'],
  ['Sudah ada di modal awal', 'klerk-result-in-float'],
] as const

/**
 * A movement's id is a stem from which two ids are made: 'klerk-result-refunds' gives
 * klerk-result-refunds-val for the figure and klerk-result-refunds-row for the line. Filling in an
 * amount therefore takes two steps, setting the value and revealing the row. The plus and minus
 * signs are label text only, and nothing here adds the rows up.
 */
const cashResult = card(safeHtml`
  <div class="heading">
    <h3>Rekonsiliasi kas fisik laci (tunai)</h3>${badge('', { id: 'klerk-result-badge' })}
  </div>
  <div>
    ${figureRow('Modal kas laci (info)', 'Rp 0', { id: 'klerk-result-modal-awal' })}
    ${figureRow('Modal tercatat', 'Rp 0', {
      id: 'klerk-result-recorded-val',
      rowId: 'klerk-result-recorded-row',
      hidden: true,
    })}
    ${figureRow('Penjualan tunai (+)', 'Rp 0', { id: 'klerk-result-sales-val' })}
    ${CASH_MOVEMENTS.map(([label, id]) =>
      figureRow(label, 'Rp 0', { id: `${id}-val`, rowId: `${id}-row`, hidden: true }),
    )}
    ${figureRow(safeHtml`Target uang setoran <small id="klerk-result-formula-hint"></small>`, 'Rp 0', {
      id: 'klerk-result-target-val',
    })}
    ${figureRow('Fisik setoran kasir (input)', 'Rp 0', { id: 'klerk-result-input-cash' })}
    ${figureRow('Selisih setoran', 'Rp 0', { id: 'klerk-result-diff', strong: true })}
  </div>`)

/**
 * Kept in a card apart from the drawer cash because these amounts never pass through the drawer
 * and must not enter the target or the difference. The two debt rows start hidden and, like the
 * cash movements, have a row id beside the value id.
 */
const bankResult = card(safeHtml`
  <div class="heading"><h3>Penjualan non-tunai (bank)</h3>${badge('Tidak masuk laci')}</div>
  <div>
    ${figureRow('QRIS toko', 'Rp 0', { id: 'klerk-result-qris-val' })}
    ${figureRow('Debit / EDC', 'Rp 0', { id: 'klerk-result-edc-val' })}
    ${figureRow('Pelunasan kasbon non-tunai', 'Rp 0', {
      id: 'klerk-result-kasbon-bankin-val',
      rowId: 'klerk-result-kasbon-bankin-row',
      hidden: true,
    })}
    ${figureRow('Piutang kasbon (belum lunas)', 'Rp 0', {
      id: 'klerk-result-kasbon-sales-val',
      rowId: 'klerk-result-kasbon-sales-row',
      hidden: true,
    })}
    ${figureRow('Total non-tunai bank', 'Rp 0', { id: 'klerk-result-noncash-total', strong: true })}
  </div>
  <small class="field-note">Nominal non-tunai langsung masuk rekening toko dan tidak memengaruhi hitungan fisik kas laci.</small>`)

const turnoverResult = statTile('Total omzet kasir shift ini', 'Rp 0', {
  id: 'klerk-result-omzet-total',
  foot: 'Akumulasi tunai dan non-tunai',
})

/**
 * The banners stand above the count so that a reason for not closing is read before any amount is
 * entered. The result section shares this pane with the count section, so moving from one to the
 * other is not a change of tab.
 */
const form = safeHtml`<div id="klerk-tab-content-form" class="stack">
  ${session}${alreadyClosed}${pending}${count}
  <section id="klerk-result-section" class="stack hidden">${cashResult}${bankResult}${turnoverResult}</section>
</div>`

const history = safeHtml`<div id="klerk-tab-content-history" class="stack hidden">
  <div class="heading"><h3>Daftar closing kasir</h3><small>Tersimpan di sistem lokal</small></div>
  <div id="klerk-history-container" class="list"></div>
</div>`

/**
 * The footer has three parts but there are only two tabs. The result part is in neither tab's
 * shows list, because it depends on whether the shift has been closed, so whatever reveals the
 * result section also has to swap the input footer for this one.
 */
export const klerkDialog = dialog({
  id: ID,
  layer: 60,
  keptOpenOn: 'backdrop',
  title: 'Closing kasir',
  subtitle: 'Hitung fisik laci, serah terima shift, dan riwayat klerk',
  tabs: tabBar('klerk', [
    {
      text: 'Input closing',
      id: 'klerk-tab-btn-form',
      click: 'switch-vel-klerk-tab',
      tab: 'form',
      shows: ['klerk-tab-content-form', 'klerk-footer-input'],
    },
    {
      text: 'Riwayat closing',
      id: 'klerk-tab-btn-history',
      click: 'switch-vel-klerk-tab',
      tab: 'history',
      shows: ['klerk-tab-content-history', 'klerk-footer-history'],
    },
  ]),
  body: safeHtml`${form}${history}`,
  footer: safeHtml`
    ${footerPart(
      'klerk-footer-input',
      safeHtml`${closeButton('Batal', ID, 'close-vel-modal')}
      ${button('Simpan dan kunci closing', {
        id: SUBMIT,
        tone: 'primary',
        icon: 'lock',
        click: 'submit-blind-klerk',
      })}`,
    )}
    ${footerPart(
      'klerk-footer-result',
      safeHtml`<p class="footer-status">Closing shift sah dan terkunci</p>
      ${button('Cetak struk klerk', { id: 'btn-print-klerk', icon: 'printer', click: 'print-klerk-receipt' })}
      ${button('Selesai & Buka Shift Baru', { tone: 'primary', icon: 'check', click: 'finish-klerk-session' })}`,
      { hidden: true },
    )}
    ${footerPart('klerk-footer-history', closeButton('Tutup', ID, 'close-vel-modal'), { hidden: true })}`,
})
