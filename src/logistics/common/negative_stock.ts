import { toast } from '../../shell/notices/toast.js'

export interface NegativeStockEntry {
  productName: string
  resultingStock: number
  unit?: string
}

/** Asks before a document leaves any stock below zero. True means go on; a refusal has been told to the user. */
export function confirmNegativeStockAdjustment(entries: readonly NegativeStockEntry[]): boolean {
  const lines = entries
    .filter(({ resultingStock }) => resultingStock < 0)
    .map(({ productName, resultingStock, unit }) => `• ${productName}: ${resultingStock} ${unit || 'unit'}`)
  if (lines.length === 0) return true
  if (typeof globalThis.confirm !== 'function') {
    toast('Konfirmasi stok negatif tidak tersedia. Stok tidak diubah.', 'error')
    return false
  }
  const question = `Peringatan: stok akhir akan menjadi negatif.\n\n${lines.join('\n')}\n\nTetap simpan penyesuaian ini?`
  if (globalThis.confirm(question)) return true
  toast('Penyesuaian dibatalkan. Stok tidak diubah.', 'info')
  return false
}
