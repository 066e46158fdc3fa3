/*
 * Assembles the settings tab from sections that are built in neighbouring modules, and adds a
 * toolbar and a search field above them. Four groups hold the sections by subject, and their order
 * here is their order on the page. The controls carry action names, so this module holds markup
 * and no behaviour.
 */
import { safeHtml } from '../../domain/index.js'
import { button, iconButton, searchField } from '../../markup/controls.js'
import { printerSection, scannerSection } from './settings_devices.js'
import { paymentSection } from './settings_payment.js'
import { attendanceSection, employeesSection, memberPointsSection } from './settings_people.js'
import { settingGroup } from './settings_section.js'
import { storeSection } from './settings_store.js'
import { aboutSection, backupSection } from './settings_system.js'

/**
 * The first two buttons share one action and differ in the expand flag. The install button starts
 * hidden, so it has to be revealed before it can be used.
 */
const tools = safeHtml`<div class="toolbar">
  ${button('Buka Semua', { click: 'expand-all-settings', data: { expand: true } })}
  ${button('Tutup Semua', { click: 'expand-all-settings', data: { expand: false } })}
  ${button('Instal App', { id: 'btn-pwa-install', icon: 'smartphone', hidden: true, click: 'trigger-pwa-install' })}
  ${button('Gateway & QRIS', { icon: 'qr', click: 'jump-payment-settings' })}
  ${button('Dashboard Online', {
    id: 'btn-open-owner-dashboard-settings',
    icon: 'chart',
    click: 'open-owner-dashboard',
  })}
</div>`

/**
 * The words in brackets are a promise to the user: a test checks that each is found in the
 * expected sections. Change the placeholder, the section texts and that test together.
 */
const search = searchField({
  id: 'settings-search-input',
  label: 'Cari pengaturan kasir',
  placeholder: 'Cari pengaturan kasir (bluetooth, printer, scanner, qris, karyawan, supabase, backup)...',
  input: 'filter-settings-sections',
  actions: iconButton('close', 'Hapus pencarian', {
    id: 'btn-clear-settings-search',
    hidden: true,
    click: 'clear-settings-search',
  }),
})

/**
 * To add a section, put it into the list of its group; one that is imported but not listed does
 * not appear.
 */
export const settingsTab = safeHtml`<section id="tab-settings" class="tab-page hidden">
  <header class="tab-heading">
    <h2>Pengaturan Kasir</h2>
    <p>Konfigurasi operasional toko, perangkat kasir, karyawan, pembayaran &amp; sistem.</p>
  </header>
  ${tools}${search}
  ${settingGroup('settings-group-1', 'Operasional Toko & Perangkat Kasir', [storeSection, scannerSection, printerSection])}
  ${settingGroup('settings-group-2', 'Manajemen Karyawan & Member', [employeesSection, attendanceSection, memberPointsSection])}
  ${settingGroup('settings-group-3', 'Pembayaran & Cloud Integration', [paymentSection])}
  ${settingGroup('settings-group-4', 'Sistem & Keamanan Data', [aboutSection, backupSection])}
</section>`
