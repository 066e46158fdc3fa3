import { inChunks, type ProductRecord } from '../../domain/index.js'
import { giveWay } from '../../shell/give_way.js'
import { toast } from '../../shell/notices/toast.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { changedCopies, emptied, mayChangeCatalog } from '../product_changes.js'
import {
  type ImportResult,
  type ImportRow,
  importReport,
  keptProducts,
  NOTHING_IMPORTED,
  RowMerge,
} from './import_rules.js'

/** The page answers keys in between. */
const ROWS_AT_ONCE = 500

/** With an `error`, the write failed: nothing has changed, and the same rows may be tried again. */
export type ImportOutcome = ImportResult & { error?: string }

/** For whoever is signed in, unless they lack the right. */
export async function applyProductsToStore(...args: Parameters<typeof importProducts>): Promise<ImportOutcome> {
  return mayChangeCatalog('impor produk') ? importProducts(...args) : NOTHING_IMPORTED
}

/** All rows are one write. The rows that the user has left out protect their products from being replaced. */
export async function importProducts(
  rows: readonly ImportRow[],
  mode = 'update_keep_stock',
  source = 'Impor',
  leftOut: readonly ImportRow[] = [],
): Promise<ImportOutcome> {
  const replaces = mode === 'replace_all'
  const kept = () => keptProducts(pos.products, leftOut, rows)
  if (replaces && !confirm(replaceQuestion(rows.length, kept().length))) return NOTHING_IMPORTED

  let result = NOTHING_IMPORTED
  const saved = await saveStockDocument(async ({ upsert }) => {
    const staying = replaces ? kept() : pos.products
    // Looked for now: what comes in while the rows are merged is none of the old catalogue.
    const replaced = replaces ? withoutThose(pos.products, staying) : []
    const merge = new RowMerge(mode, { products: staying, upsert })
    for (const portion of inChunks(rows, ROWS_AT_ONCE)) {
      merge.add(portion)
      await giveWay()
    }
    result = merge.result
    const onOffer = replaced.filter(({ isActive }) => isActive)
    return {
      records: { products: changedCopies(onOffer, { isActive: false }) },
      requests: emptied(replaced, 'katalog diganti'),
    }
  })
  if (!saved.success) {
    toast(saved.error, 'error')
    return { ...NOTHING_IMPORTED, error: saved.error }
  }
  await giveWay()
  refreshProductScreens()
  toast(importReport(result, source), 'success', 6000)
  return result
}

function withoutThose(products: readonly ProductRecord[], staying: readonly ProductRecord[]): ProductRecord[] {
  const left = new Set(staying)
  return products.filter((product) => !left.has(product))
}

function replaceQuestion(count: number, keptCount: number): string {
  const kept = keptCount > 0 ? ` ${keptCount} produk yang barisnya tidak ikut diimpor tetap ada.` : ''
  return `⚠️ PERINGATAN: Anda memilih mode 'Timpa Total'. Seluruh katalog produk toko yang ada saat ini akan DIHAPUS dan digantikan dengan ${count} produk baru (Stok awal 0).${kept} Lanjutkan?`
}
