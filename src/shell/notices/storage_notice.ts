import { renderSafeHtml, safeHtml } from '../../domain/index.js'

const NOTICE_ID = 'storage-full-notice'

/** Stays until it is dismissed, above every dialog, and comes back with the next write that the device refuses. */
export function showStorageFullNotice(): void {
  if (document.getElementById(NOTICE_ID)) return
  const notice = document.createElement('div')
  notice.id = NOTICE_ID
  notice.className = 'toast'
  notice.dataset.type = 'error'
  notice.role = 'alert'
  renderSafeHtml(
    notice,
    safeHtml`<span class="toast-sign" aria-hidden="true">!</span>
      <p><strong>Penyimpanan perangkat penuh.</strong> Perubahan terakhir tidak tersimpan. Kosongkan ruang di perangkat
        (misalnya foto atau video), lalu ulangi. Jangan hapus data aplikasi ini.</p>
      <button type="button" aria-label="Tutup Notifikasi" title="Tutup">✕</button>`,
  )
  notice.querySelector('button')?.addEventListener('click', () => notice.remove())
  document.body.append(notice)
  // Older browsers have no top layer; there the notice relies on its z-index.
  if (!notice.showPopover) return
  notice.popover = 'manual'
  notice.showPopover()
}
