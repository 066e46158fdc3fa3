import { toast } from '../../shell/notices/toast.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import type { StockMovementOptions, StockMutationRequest } from '../../store/stock/move_stock.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { confirmNegativeStockAdjustment } from '../common/negative_stock.js'
import { areQuantitiesMeant } from '../common/odd_quantity.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { withoutDatabase } from '../common/without_database.js'
import { type Count, type CountDifference, correctionOf, countedDifferences } from './count_rules.js'

export interface Booking {
  /** With the products as they are at the moment of asking. */
  counts: () => Count[]
  /** What this dialog adds to a movement. */
  details: (difference: CountDifference) => StockMutationRequest
  options: StockMovementOptions
  /** Said when every count agrees with the stock. */
  nothingToDo: string
}

export let isCountSaving = false

/** Sets each stock to its count, and answers those that differed. Without an answer, the user has been told why. */
export async function bookCounts(booking: Booking): Promise<CountDifference[] | undefined> {
  if (isCountSaving) return void toast('Penyimpanan Stock Opname sedang berlangsung. Tunggu hingga selesai.', 'warning')
  let differences = countedDifferences(booking.counts())
  if (differences.length === 0) return void toast(booking.nothingToDo, 'info', 3000)
  const counted = differences.map(({ product: { name }, count }) => ({ name, qty: count }))
  if (!counted.every((each) => areWholePieces(each)) || !areQuantitiesMeant(counted)) return undefined
  const results = differences.map(({ product: { name, unit }, count }) => ({
    productName: name,
    resultingStock: count,
    unit,
  }))
  if (!confirmNegativeStockAdjustment(results)) return undefined

  isCountSaving = true
  const isSaved = await saveStockOpnameAtomically(() => {
    // A sale that was on its way has changed the difference, and the stock card has to add up.
    differences = countedDifferences(booking.counts())
    return differences.map((each) => ({ ...correctionOf(each), ...booking.details(each) }))
  }, booking.options)
  isCountSaving = false
  if (!isSaved) return void toast('Stock Opname gagal disimpan. Stok tidak diubah.', 'error')
  refreshStockScreens()
  return differences
}

/** All movements or none. `requests` is asked once every earlier sale and document shows in the stock. */
export async function saveStockOpnameAtomically(
  requests: () => readonly StockMutationRequest[],
  options: StockMovementOptions,
): Promise<boolean> {
  const saved = await saveStockDocument(() => {
    const movements = requests()
    const productCount = new Set(movements.map(({ productId }) => productId)).size
    if (productCount === 0 || productCount !== movements.length) {
      return { error: 'Ledger tidak menghasilkan mutasi dan produk untuk Stock Opname.' }
    }
    return withoutDatabase('Transaksi IndexedDB Stock Opname gagal.') ?? { ...options, requests: movements }
  })
  if (!saved.success) console.error('[StockOpname] Gagal menyimpan stok dan mutasi secara atomik:', saved.error)
  return saved.success
}
