/*
 * Shows a lasting error notice for one of five storage or clock problems. The caller names the
 * problem, which picks the text and also forms the element's id, so a problem has at most one
 * notice on the page while different problems can stand side by side. The notice is put into the
 * body first and then, where the browser can, raised into the top layer.
 */
import { renderSafeHtml, safeHtml } from '../../domain/index.js'

/**
 * Made with `safeHtml` so that the notice below can take it in as markup and not as text.
 */
const RECEIPTS_LINK = safeHtml`<button type="button" data-pos-action="open-vel-modal" data-modal-id="vel-modal-receipts">
  Periksa struk terakhir</button>`

/**
 * The keys are the problems a caller may name, and become part of the notice's id.
 */
const texts = {
  full: {
    title: 'Penyimpanan perangkat penuh.',
    advice: `Perubahan terakhir tidak tersimpan. Kosongkan ruang di perangkat (misalnya foto atau video), lalu ulangi.
      Jangan hapus data aplikasi ini.`,
  },
  locked: {
    title: 'Data toko di perangkat ini tidak dapat dibuka.',
    advice: `Kasir belum bisa menyimpan penjualan. Tutup semua tab aplikasi ini atau mulai ulang perangkat, lalu ulangi.
      Jangan hapus data aplikasi ini.`,
  },
  lost: {
    title: 'Data kasir di perangkat ini sempat hilang.',
    advice: `Browser memulai database baru. Yang sudah terkirim diambil kembali dari cloud; cocokkan struk terakhir dengan
      uang di laci, catat ulang yang tidak ada, dan hitung stok barang yang baru saja berubah.`,
  },
  clock: {
    title: 'Tanggal atau jam perangkat ini salah.',
    advice: `Penjualan tercatat pada waktu yang salah, jadi laporan hari ini tidak memuatnya. Atur tanggal dan jam perangkat
      ke otomatis.`,
  },
  cleared: {
    title: 'Data browser dihapus saat kasir terbuka.',
    advice: `Semua data toko sudah disimpan lagi dari halaman ini. Sinkronisasi mungkin meminta PIN Toko. Jangan hapus data
      aplikasi ini.`,
  },
}

/** Stays until it is dismissed, above every dialog, and comes back with the next write that the device refuses. */
export function showStorageNotice(problem: keyof typeof texts): void {
  const id = `storage-${problem}-notice`
  // A repeated problem leaves the open notice as it is. Once dismissed, its id is free and the
  // next call shows it again.
  if (document.getElementById(id)) return
  const { title, advice } = texts[problem]
  const notice = document.createElement('div')
  notice.id = id
  notice.className = 'toast storage-notice'
  notice.dataset.type = 'error'
  notice.role = 'alert'
  renderSafeHtml(
    notice,
    safeHtml`<span class="toast-sign" aria-hidden="true">!</span>
      <p><strong>${title}</strong> ${advice} ${problem === 'lost' ? RECEIPTS_LINK : ''}</p>
      <button type="button" aria-label="Tutup Notifikasi" title="Tutup">✕</button>`,
  )
  // Found by its title, because in the "lost" notice the first button is the one that opens the
  // receipts.
  notice.querySelector('[title="Tutup"]')?.addEventListener('click', () => notice.remove())
  document.body.append(notice)
  // Older browsers have no top layer; there the notice relies on its z-index.
  if (!notice.showPopover) return
  // A manual popover isn't closed by Escape or by a press beside it. It must be in the document by
  // now, or `showPopover` would throw.
  notice.popover = 'manual'
  notice.showPopover()
}
