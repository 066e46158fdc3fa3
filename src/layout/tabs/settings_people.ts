/*
 * Builds three foldable settings sections: staff with their permissions, shift attendance, and the
 * earning and spending of member points. The two tables are frames with headings and a body id, so
 * their rows have to be added later. Each section starts closed, because settingSection hides the
 * content until its header is toggled.
 */
import { safeHtml } from '../../domain/index.js'
import { button, priceField } from '../../markup/controls.js'
import { tableFrame } from '../../markup/records.js'
import { guideBox, saveButton, settingSection } from './settings_section.js'

/**
 * The badge text is a starting value that can be replaced through its id. A row for this table
 * needs six cells in heading order, with the three permissions between the job level and the
 * actions.
 */
export const employeesSection = settingSection({
  id: 'sec-employees',
  icon: 'users',
  title: 'Karyawan Toko & Otorisasi PIN',
  badgeId: 'badge-employees-count',
  badge: '0 Karyawan',
  body: safeHtml`
    ${guideBox(
      'Manajemen Staf Toko & Hak Otorisasi',
      'Setiap orang masuk dengan NIK dan PIN miliknya. Izin mengikuti jabatan dan dapat diatur per orang.',
    )}
    <div class="heading">
      <span>Karyawan aktif dan izinnya</span>
      ${button('Tambah Karyawan', { tone: 'primary', icon: 'user-add', click: 'open-employee-modal' })}
    </div>
    ${tableFrame(
      ['NIK & Nama', 'Level Jabatan', 'Izin Void [F5]', 'Izin Retur [F3]', 'Izin SO [F6]', 'Aksi'],
      'employee-list-tbody',
    )}`,
})

/**
 * The button opens the sign-in overlay by id, so modal-employee-login must match the id given in
 * employee_login.ts.
 */
export const attendanceSection = settingSection({
  id: 'sec-attendance',
  icon: 'clock',
  title: 'Rekap Absensi Shift Karyawan',
  badgeId: 'badge-attendance-status',
  badge: 'Log Presensi',
  body: safeHtml`
    ${guideBox('Riwayat Presensi Masuk Shift Karyawan', 'Kehadiran tercatat sendiri setiap kali karyawan masuk kasir.')}
    <div class="form-end">
      ${button('+ Absensi Masuk Shift', { click: 'open-modal', data: { 'modal-id': 'modal-employee-login' } })}
    </div>
    ${tableFrame(['Tanggal & Jam', 'NIK', 'Nama Karyawan', 'Jabatan', 'Shift Kerja', 'Status'], 'attendance-list-tbody')}`,
})

/**
 * With the defaults, spending Rp 200.000 earns 200.000 / 200 = 1.000 points, which later pay Rp
 * 1.000 of a bill. The minimums differ on purpose: a step of 0 switches points off, while a
 * point's value starts at 1.
 */
export const memberPointsSection = settingSection({
  id: 'sec-member-points',
  icon: 'star',
  title: 'Poin Member & Program Loyalitas',
  badgeId: 'badge-member-points',
  badge: 'Aktif (Rp 200)',
  body: safeHtml`
    ${guideBox(
      'Aturan & Rasio Poin Loyalitas Member',
      'Tentukan belanja yang menghasilkan satu poin, dan nilai satu poin saat ditukar.',
    )}
    <div class="halves">
      ${priceField({
        id: 'setting-member-point-step',
        label: 'Dapatkan 1 Poin Setiap Kelipatan Belanja (Rp):',
        placeholder: '200',
        note: 'Bawaan Rp 200: belanja Rp 10.000 mendapat 50 poin. Isi 0 untuk menonaktifkan poin.',
        attributes: { min: 0, step: 10 },
      })}
      ${priceField({
        id: 'setting-member-point-value',
        label: 'Nilai 1 Poin Saat Ditukar Bayar Tagihan (Rp):',
        placeholder: '1',
        note: 'Bawaan Rp 1: 1.000 poin memotong tagihan Rp 1.000.',
        attributes: { min: 1, step: 1 },
      })}
    </div>
    <div class="form-end">${saveButton('Simpan Aturan Poin')}</div>`,
})
