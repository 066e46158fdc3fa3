/*
 * Books damaged goods from the older form as a single stock movement, with no write-off document
 * beside it. Saving checks the right, the quantity and the product, then writes under a guard of
 * its own, so it doesn't wait for a supplier claim. Only after a successful write are the history,
 * the stock screens and the form brought up to date.
 */
import { findProduct, joinSafeHtml } from '../../domain/index.js'
import { selectChoice } from '../../markup/controls.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, refuse, renderInto, warn, writeFields } from '../../shell/page_elements.js'
import { hasRight } from '../../shell/rights.js'
import { SingleSave } from '../../shell/single_save.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { olderStamp } from '../common/document_stamp.js'
import { readQty } from '../common/read_qty.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { withoutDatabase } from '../common/without_database.js'
import { sortedByName } from '../search/search_rules.js'
import { mayTakeOut } from './goods_forms.js'
import { damageRows } from './waste_markup.js'
import { outgoingMovement } from './waste_rules.js'

const LOG_ROWS = 50
const NO_RIGHT = 'Akses ditolak: pencatatan mutasi barang rusak memerlukan otorisasi Pejabat Toko.'
/**
 * Also serves as a marker: the save compares the returned error with this text to show it as it
 * is, without the general failure text around it.
 */
const NOT_READY = 'Penyimpanan mutasi stok belum siap. Stok tidak diubah.'

const damageSave = new SingleSave()

export function populateMutationProductSelect(): void {
  const choices = sortedByName(pos.products).map(({ id, barcode, name, stock }) =>
    selectChoice({ value: id, text: `${barcode} - ${name} (Stok: ${stock})` }),
  )
  renderInto('mut-product-select', joinSafeHtml(choices))
}

export function renderMutationHistoryTable(): void {
  // Filtered before it is cut, so sales and other movements don't use up the 50 rows.
  const damage = pos.mutations.filter(({ type }) => type === 'OUT_DAMAGE')
  renderInto('mutations-table-body', damageRows(damage.slice(0, LOG_ROWS)))
}

/** A movement without a document: the stock falls, the profit doesn't. */
async function saveStockMutation(): Promise<void> {
  // A second press ends here without a notice. Nothing is awaited between this check and
  // `damageSave.run`, so two presses can't both get past it.
  if (damageSave.isRunning) return
  // The right must belong to the current user; unlike the other waste forms, this one offers no
  // approval by somebody else.
  if (!hasRight('STOCK_MUTATION')) return refuse(NO_RIGHT)
  const qty = readQty('mut-qty')
  if (qty < 1) return warn('Jumlah Qty harus lebih dari 0!', 'mut-qty')
  const product = findProduct(pos.products, readText('mut-product-select'))
  if (!product) return refuse('Produk tidak ditemukan.')
  if (!mayTakeOut({ product, qty }, 'mut-qty')) return

  const stamp = olderStamp()
  // The id stands after the spread so that it wins over any id from `outgoingMovement`. It joins
  // the store, the time in milliseconds and a fixed ending.
  const movement = {
    ...outgoingMovement('OUT_DAMAGE', { product, qty }, readText('mut-note') || 'Barang Rusak / Expired'),
    id: `MUT-${stamp.storeId}-${stamp.now.getTime()}-DAMAGE`,
  }
  const plan = () => withoutDatabase(NOT_READY) ?? { ...stamp, requests: [movement] }
  const saved = await damageSave.run(() => saveStockDocument(plan))
  if (!saved.success) {
    console.error('[StockMutation] Gagal menyimpan stok dan mutasi secara atomik:', saved.error)
    return refuse(
      saved.error === NOT_READY ? NOT_READY : `Gagal mencatat barang rusak: ${saved.error}. Stok tidak diubah.`,
    )
  }

  renderMutationHistoryTable()
  refreshStockScreens()
  toast(`Barang rusak ${product.name} (${qty} pcs) berhasil dicatat!`)
  // The choices carry the stock in their text, so they are built again after the save: 12 less 2
  // reads "Stok: 10". The product is selected afterwards, because replacing the options would lose
  // the selection.
  populateMutationProductSelect()
  writeFields({ 'mut-product-select': product.id, 'mut-qty': 1, 'mut-note': '' })
}

export const olderDamageGlobals = { populateMutationProductSelect, renderMutationHistoryTable, saveStockMutation }
