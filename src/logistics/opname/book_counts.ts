import { toast } from '../../shell/notices/toast.js'
import { SingleSave } from '../../shell/single_save.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import type { StockMovementOptions, StockMutationRequest } from '../../store/stock/move_stock.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { confirmNegativeStockAdjustment } from '../common/negative_stock.js'
import { areQuantitiesMeant } from '../common/odd_quantity.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { withoutDatabase } from '../common/without_database.js'
import { type CountDifference, correctionOf, countedDifferences } from './count_rules.js'
import { type CountedLines, countsOf, settleCounts } from './settle_counts.js'

export interface Booking {
  counted: CountedLines
  /** What this dialog adds to a movement. */
  details: (difference: CountDifference) => StockMutationRequest
  options: StockMovementOptions
  /** Said when every count agrees with the stock. */
  nothingToDo: string
}

export const countSave = new SingleSave()

/** Sets each stock to its count, and answers those that differed. Without an answer, the user has been told why. */
export async function bookCounts(booking: Booking): Promise<CountDifference[] | undefined> {
  if (countSave.isRunning)
    return void toast('Penyimpanan Stock Opname sedang berlangsung. Tunggu hingga selesai.', 'warning')
  return countSave.run(async () => {
    await settleCounts(booking.counted)
    return bookSettled(booking)
  })
}

async function bookSettled({
  counted,
  details,
  options,
  nothingToDo,
}: Booking): Promise<CountDifference[] | undefined> {
  let differences = countedDifferences(countsOf(counted))
  if (differences.length === 0) return void toast(nothingToDo, 'info', 3000)
  const entered = differences.map(({ product: { name }, count }) => ({ name, qty: count }))
  if (!entered.every((each) => areWholePieces(each)) || !areQuantitiesMeant(entered)) return undefined
  const results = differences.map(({ product: { name, unit }, count }) => ({
    productName: name,
    resultingStock: count,
    unit,
  }))
  if (!confirmNegativeStockAdjustment(results)) return undefined

  const isSaved = await saveStockOpnameAtomically(() => {
    // A sale that was on its way has changed the difference, and the stock card has to add up.
    differences = countedDifferences(countsOf(counted))
    return differences.map((each) => ({ ...correctionOf(each), ...details(each) }))
  }, options)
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
