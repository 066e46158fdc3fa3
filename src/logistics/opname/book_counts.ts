import { toast } from '../../shell/notices/toast.js'
import { SingleSave } from '../../shell/single_save.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import type { StockMovementOptions, StockMutationRequest } from '../../store/stock/move_stock.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { confirmNegativeStockAdjustment } from '../common/negative_stock.js'
import { areQuantitiesMeant } from '../common/odd_quantity.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { withoutDatabase } from '../common/without_database.js'
import { type CountDifference, correctionOf, countedDifferences, newCounts } from './count_rules.js'
import type { Entry } from './entry.js'

export interface Booking {
  entries: readonly Entry[]
  /** The goods whose figure was emptied. */
  uncounted: readonly { name: string }[]
  /** What this dialog adds to a movement. */
  details: (difference: CountDifference) => StockMutationRequest
  options: StockMovementOptions
  /** Said when every count agrees with the stock. */
  nothingToDo: string
  success: (booked: readonly CountDifference[]) => string
}

const NOT_SAVED = 'Stock Opname gagal disimpan. Stok tidak diubah.'

export const countSave = new SingleSave()

/** Sets each stock to its count, and names what wasn't counted. False when nothing was booked; the user knows why. */
export async function bookCounts(booking: Booking): Promise<boolean> {
  if (countSave.isRunning) {
    toast('Penyimpanan Stock Opname sedang berlangsung. Tunggu hingga selesai.', 'warning')
    return false
  }
  return countSave.run(async () => {
    if (booking.entries.some(Boolean)) await freshStock()
    return bookHeard(booking)
  })
}

async function bookHeard({ entries, uncounted, details, options, nothingToDo, success }: Booking): Promise<boolean> {
  const names = uncounted.map(({ name }) => name).join(', ')
  const missing = names && `Belum dihitung: ${names}.`
  let differences = countedDifferences(entries)
  const correct = () => newCounts(entries).map((each) => ({ ...correctionOf(each), ...details(each) }))
  if (differences.length === 0) {
    // It stands all the same, beside an older count that another till sends later.
    const isKept = newCounts(entries).length === 0 || (await saveStockOpnameAtomically(correct, options))
    if (isKept) toast(missing || nothingToDo, missing ? 'warning' : 'info', 3000)
    else toast(NOT_SAVED, 'error')
    return false
  }
  const typed = differences.map(({ product: { name }, count }) => ({ name, qty: count.figure }))
  if (!typed.every((each) => areWholePieces(each)) || !areQuantitiesMeant(typed)) return false
  const results = differences.map(({ product: { name, unit }, figure }) => ({
    productName: name,
    resultingStock: figure,
    unit,
  }))
  if (!confirmNegativeStockAdjustment(results)) return false

  const isSaved = await saveStockOpnameAtomically(() => {
    // A sale that was on its way has changed the difference, and the stock card has to add up.
    differences = countedDifferences(entries)
    return correct()
  }, options)
  if (isSaved) {
    refreshStockScreens()
    toast(`${success(differences)} ${missing}`.trim(), missing ? 'warning' : 'success', 3000)
  } else toast(NOT_SAVED, 'error')
  return isSaved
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
