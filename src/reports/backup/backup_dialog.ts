/*
 * Fills the backup dialog with the counts of the loaded lists and saves the store's data as a JSON
 * file. A download checks the owner's right, waits for a paint, asks for the whole history and
 * then builds one payload, which goes to the automatic backup and to the file alike. The dialog is
 * filled again between the two, so that its card is read from the backup just kept.
 */
import { attempt } from '../../attempt.js'
import { formatLocalIsoDate, groupThousands, safeHtml } from '../../domain/index.js'
import { downloadFile, fileBridge, textToBase64 } from '../../shell/files/download_file.js'
import { toast } from '../../shell/notices/toast.js'
import { refuse, renderInto, setShown, whileBusy, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { hasOwnerRight } from '../settings/owner_right.js'
import { hasWholeHistory } from '../whole_history.js'
import { buildBackupPayload } from './backup_file.js'
import { snapshotCard } from './backup_markup.js'
import { readAutoBackup, writeAutoBackup } from './snapshot.js'

export const BACKUP_DIALOG = 'vel-modal-backup'

const JSON_TYPE = 'application/json;charset=utf-8'
const BUTTONS = '[data-pos-action="download-database-backup"]'

/** Long enough for a busy button to be painted before work that holds the page. */
const PAINT_MS = 100

export function afterPaint(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, PAINT_MS))
}

export function initBackupModal(): void {
  // Doesn't hold up the first filling: the counts below are written at once, and again when the
  // sales have arrived.
  if (!pos.loaded.has('sales')) void pos.loaded.sales.then(initBackupModal)
  writeText('vel-backup-prod-count', `${groupThousands(pos.products.length)} SKU`)
  writeText('vel-backup-trx-count', `${groupThousands(pos.transactions.length)} Struk`)
  writeText('vel-backup-mem-count', `${groupThousands(pos.members.length)} Orang`)
  // Emptied and hidden first, because offerSnapshot only ever shows the box: with no backup, or an
  // unreadable one, an old card would stay.
  renderInto('vel-backup-autodetect-box', safeHtml``)
  setShown('vel-backup-autodetect-box', false)
  void attempt('[Backup] Cadangan otomatis tidak terbaca:', offerSnapshot)
}

export async function downloadDatabaseBackup(): Promise<void> {
  if (!hasOwnerRight()) return refuse('Akses ditolak: backup database memerlukan otorisasi Pejabat Toko.')
  // The dialog and the settings tab each have such a button.
  const shown = [...document.querySelectorAll<HTMLElement>(BUTTONS)].findLast((each) => each.offsetParent !== null)
  // With no such button in view there is nothing to mark as busy, and the backup is written all
  // the same.
  await (shown ? whileBusy(shown, '⏳ Membuat Cadangan...', writeBackup) : writeBackup())
}

function offerSnapshot(): void {
  const snapshot = readAutoBackup()
  if (!snapshot) return
  renderInto('vel-backup-autodetect-box', snapshotCard(snapshot))
  setShown('vel-backup-autodetect-box', true)
}

async function writeBackup(): Promise<void> {
  await afterPaint()
  if (!(await hasWholeHistory())) return
  try {
    const backupDate = new Date().toISOString()
    const payload = buildBackupPayload(pos, backupDate)
    writeAutoBackup(pos, backupDate, payload)
    initBackupModal()
    if (saveFile(JSON.stringify(payload, null, 2))) toast('💾 Cadangan database (.json) berhasil diunduh!')
  } catch (error) {
    console.error('[Backup] Gagal download backup:', error)
    refuse('Gagal membuat file cadangan. Data toko tidak berubah.')
  }
}

/** The file goes as bytes: a download of a text would get a byte-order mark. */
function saveFile(text: string): boolean {
  // The name has the local day, while backupDate inside is in UTC: at 06:30 on the 2nd in UTC+7
  // they read the 2nd and the 1st.
  const filename = `Backup_Velmoran_Retail_${formatLocalIsoDate()}.json`
  return fileBridge()
    ? downloadFile({ filename, mimeType: JSON_TYPE, base64Data: textToBase64(text) })
    : downloadFile(new Blob([text], { type: JSON_TYPE }), filename)
}
