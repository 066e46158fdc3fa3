import type { ToastType } from '../../shell/notices/toast.js'
import type { POSStore } from '../../store/state/pos_state.js'

const JOB_LABELS = {
  receipt: 'Struk transaksi',
  retur: 'Bukti retur',
  klerk: 'Laporan klerk shift',
  lpb: 'Bukti LPB',
  repack: 'Bukti repacking',
  cashdrop: 'Bukti setor kas',
  report: 'Laporan penjualan shift',
  recap: 'Rekap harian kasir',
  label: 'Label produk',
  qris: 'Struk QRIS',
  test: 'Uji cetak printer',
} as const

export type PrintJobType = keyof typeof JOB_LABELS

export interface PrintJobMeta {
  id?: string
  type?: PrintJobType
  /** Printed unasked, after a sale or another save: it doesn't ask for a printer. */
  isAuto?: boolean
  title?: string
}

/** A job that waits until the user has connected a printer. */
export interface PendingPrintJob {
  bytes: Uint8Array
  meta: PrintJobMeta
}

/** What a job may use of the printer service. */
export interface PrintDispatchHost {
  getDriverMode(): string
  getPaperWidth(): string
  isAutoPrintEnabled(): boolean
  getPos(): POSStore
  showToast(message: string, type: ToastType): void
  sendBytesToPrinter(bytes: Uint8Array, meta: PrintJobMeta): Promise<boolean>
}

export function jobLabel(type?: PrintJobType): string {
  return (type && JOB_LABELS[type]) ?? 'Dokumen cetak'
}
