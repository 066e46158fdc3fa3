/*
 * Builds the screen on cashier shifts, with two panes under one tab bar: the closings with their
 * cash differences, and the attendance log. Only the closings pane is visible at first. Each tab
 * lists the id of the pane it shows and names switch-klerk-tab, with its own key as data. Tables,
 * figures and the employee choice are starting values that page code fills by id.
 */
import { safeHtml } from '../../domain/index.js'
import { button } from '../../markup/controls.js'
import { tabBar } from '../../markup/dialog.js'
import { badge } from '../../markup/records.js'
import { cardTable } from '../ui/card_table.js'
import { does } from '../ui/controls.js'
import { listCaption, listChoice, listFilters, section, taggedTile } from './section.js'

/**
 * One key produces every name a tab needs: 'attendance' gives the button
 * owner-klerk-tab-btn-attendance and the pane owner-klerk-pane-attendance. The panes below write
 * their ids out by hand, so a changed key must be changed there as well.
 */
function paneTab(tab: string, text: string) {
  const control = { id: `owner-klerk-tab-btn-${tab}`, ...does('switch-klerk-tab', { 'klerk-tab': tab }) }
  return { tab, text, shows: [`owner-klerk-pane-${tab}`], ...control }
}

/**
 * This pane lacks the "hidden" class because its tab comes first; if the order or the first tab
 * changes, the class has to move too.
 */
const closings = safeHtml`<div id="owner-klerk-pane-klerk" class="stack">
  ${listCaption('Serah terima kasir, saldo kas komputer vs uang fisik laci.', badge('0 Closing Shift', { id: 'klerk-badge-count' }))}
  ${cardTable(
    'klerk-history-tbody',
    [
      'No. Klerk',
      'Waktu Closing',
      'Kasir & Shift',
      'Modal awal',
      'Tunai komputer',
      'Uang fisik',
      'Selisih kas',
      'Status',
      'Disahkan',
    ],
    'Belum ada riwayat klerk tutup kasir pada periode ini.',
  )}
</div>`

/**
 * Tile texts without an id, such as "Akumulasi durasi shift selesai", are fixed, while those with
 * one are meant to be overwritten. The employee filter starts with 'all' alone, so names must be
 * added at run time, and that first value has to survive when they are.
 */
const attendance = safeHtml`<div id="owner-klerk-pane-attendance" class="stack hidden">
  <div class="tagged-tiles">
    ${taggedTile('Total kehadiran', badge('0 Shift', { id: 'owner-attendance-badge-count' }), {
      figure: { id: 'owner-att-kpi-shifts', text: '0 Shift' },
      foot: { id: 'owner-att-kpi-staff', text: '0 Karyawan aktif periode ini' },
    })}
    ${taggedTile('Sedang bertugas', badge('Shift Aktif', { tone: 'warn' }), {
      figure: { id: 'owner-att-kpi-active', text: '0 Kasir' },
      foot: { text: 'Sudah masuk, belum tutup klerk' },
    })}
    ${taggedTile('Total jam kerja', badge('Rekap Gaji', { tone: 'ok' }), {
      figure: { id: 'owner-att-kpi-hours', text: '0j 0m' },
      foot: { text: 'Akumulasi durasi shift selesai' },
    })}
  </div>
  ${listFilters(
    listChoice('owner-att-employee-filter', 'Filter karyawan', 'render-attendance', { all: 'Semua Karyawan' }),
    button('Ekspor CSV', { icon: 'download', ...does('export-attendance-csv') }),
  )}
  ${cardTable(
    'owner-attendance-tbody',
    ['Kasir & NIK', 'Status', 'Tanggal', 'Shift & Terminal', 'Masuk', 'Pulang', 'Durasi'],
    'Belum ada log presensi kasir pada periode ini.',
  )}
</div>`

/**
 * Both panes share this one section, so showing or hiding the section affects them together while
 * the tabs choose between them.
 */
export const shiftsSection = section(
  'section-klerk-history',
  safeHtml`${tabBar('owner-klerk', [paneTab('klerk', 'Closing Shift (Klerk)'), paneTab('attendance', 'Presensi Kasir')])}
    ${closings}${attendance}`,
)
