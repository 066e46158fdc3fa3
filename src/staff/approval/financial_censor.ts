/*
 * Decides whether money figures may be shown to the signed-in employee, and lets an approved PIN
 * lift the censor for a while. Access comes either from a module-level flag or from the employee's
 * own right, and both count only while somebody is signed in. Toggling goes through one setter,
 * which changes the flag, redraws the screens with figures and then the buttons, so that what is
 * shown follows the flag.
 */
import { safeHtml } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { icon } from '../../markup/icons.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, renderInto, setPressed } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { hasPermissionForAction } from '../rights_table.js'
import { requestSupervisorAuth } from './supervisor_dialog.js'

const CENSOR_BUTTON = {
  censored: {
    sign: 'lock',
    text: 'Buka Sensor Angka',
    hover: 'Klik untuk memasukkan PIN Owner dan membuka sensor angka laporan',
  },
  unlocked: { sign: 'unlock', text: 'Kunci Sensor', hover: 'Klik untuk mengunci kembali sensor angka laporan' },
  open: { sign: 'unlock', text: 'Laporan Terbuka', hover: 'Anda memiliki izin akses laporan finansial terbuka.' },
} as const

/** An owner has let the signed-in employee see money figures. Never stored: it ends with the session. */
let isUnlocked = false

export function isFinancialsTempUnlocked(): boolean {
  return isUnlocked
}

/**
 * Redraws nothing: figures and buttons already on the page stay as they are until something else
 * draws them.
 */
export function resetFinancialsTempUnlock(): void {
  isUnlocked = false
  Object.assign(globalThis, { financialsTempUnlocked: false })
}

export function isCurrentUserAuthorizedForFinancials(): boolean {
  // The null check comes first, so a flag that is still set opens nothing while nobody is signed
  // in.
  return pos.currentUser !== null && (isUnlocked || hasPermissionForAction(pos.currentUser, 'VIEW_FINANCIALS'))
}

export function toggleFinancialCensorWithAuth(): void {
  // Has to be tested before the right: a set flag also makes the check below true, and the censor
  // could then not be put back.
  if (isUnlocked) {
    setUnlocked(false)
    toast('Angka finansial & laba rugi laporan disensor kembali.', 'info')
  } else if (isCurrentUserAuthorizedForFinancials()) {
    toast('Akun aktif sudah memiliki izin melihat angka laporan finansial.', 'info')
  } else {
    const prompt = 'Otorisasi Membuka Sensor Angka Laporan Finansial (Khusus OWNER)'
    requestSupervisorAuth('VIEW_FINANCIALS', prompt, ({ name, role }) => {
      setUnlocked(true)
      toast(`Sensor Laporan Finansial dibuka oleh ${name} (${role})`)
    })
  }
}

export function updateDashboardButtonState(): void {
  const isAllowed = isCurrentUserAuthorizedForFinancials()
  for (const button of [byId('btn-open-owner-dashboard-settings'), byId('btn-open-owner-dashboard-reports')]) {
    button.title = isAllowed
      ? 'Buka Dashboard Laporan Pemantauan Online Toko (Multi-Device)'
      : 'Akses Terbatas: Memerlukan Otorisasi PIN OWNER'
    button.dataset.tone = isAllowed ? 'primary' : 'plain'
    renderInto(button, safeHtml`${icon(isAllowed ? 'chart' : 'lock')}<span>Dashboard Online</span>`)
  }
  // A set flag wins over the employee's own right, since there is then something to lock again:
  // 'unlocked' offers that, 'open' just informs.
  const { sign, text, hover } = CENSOR_BUTTON[isAllowed ? (isUnlocked ? 'unlocked' : 'open') : 'censored']
  const censor = byId('btn-toggle-financial-censor')
  censor.title = hover
  setPressed(censor, isAllowed)
  renderInto(censor, safeHtml`${icon(sign)}<span id="btn-toggle-financial-censor-text">${text}</span>`)
}

function setUnlocked(unlocked: boolean): void {
  // Changes before the redraws, because the button state is worked out from it.
  isUnlocked = unlocked
  refreshScreens('renderReports', 'renderInventoryTable')
  updateDashboardButtonState()
}
