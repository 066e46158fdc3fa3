/*
 * Tells the shared product search how to behave in each stock dialog: which field it reads, which
 * products it offers, what a pick does and where it is kept. The search code looks an entry up by
 * name and treats absent parts as "nothing to do here". On a selection it calls hold() first, then
 * writes the label into the field, then calls pick(), and at last moves the focus to the next
 * field. Entries with a choice keep their pick in the shared fields, except the promo, which keeps
 * it in a select element.
 */
import { findProduct, getEffectiveUnitCost, type ProductRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { byId, readText, writeFields } from '../../shell/page_elements.js'
import { activeProducts } from '../../store/state/active_products.js'
import { takePieces } from '../common/carton_pieces.js'
import { plainRupiah } from '../common/stock_text.js'
import { selectVelSoProduct } from '../opname/count_list.js'
import { updateRepackSummary } from '../repack/repack_summary.js'
import { shared } from '../shared_fields.js'
import { holdDamaged, holdSentBack, takeGoods } from '../waste/goods_forms.js'
import { isBulkProduct } from './search_rules.js'

/** What one dialog makes of the product search. */
export interface SearchContext {
  scannerTitle: string
  /** Takes a scanned code that no product has, and the focus when the whole list opens. */
  field?: string
  /** Narrows the active products further. */
  offers?: (product: ProductRecord) => boolean
  /** What a pick sets off. A carton's own barcode brings more than one piece. */
  pick?: (product: ProductRecord, pieces: number) => void
  /** Where a pick waits for its save, for as long as the field names it. */
  choice?: Choice
}

/**
 * held() must give back what hold() was last given, or null after hold(null). The search compares
 * held() with the typed text on each change, and drops or restores the pick through hold().
 */
export interface Choice {
  held(): ProductRecord | null
  hold(product: ProductRecord | null): void
  /** The field that is filled in after the pick. */
  next: string
}

/**
 * A key is more than a name: with "-search-dropdown" behind it, it is the id of the list element,
 * so renaming a key means renaming that id and the context in the markup too.
 */
const CONTEXTS: Readonly<Record<string, SearchContext>> = {
  products: {
    scannerTitle: 'Scan Master Produk',
    field: 'products-search-input',
    pick: ({ id }) => callGlobal('editVelProduct', id),
  },
  'product-form': { scannerTitle: 'Scan Barcode Form Produk' },
  lpb: {
    scannerTitle: 'Scan Barcode LPB (Faktur Masuk)',
    field: 'lpb-product-search',
    pick: (product, pieces) => {
      // More of a listed product has come at the cost that was typed for it.
      const listed = shared.velLpbDraft.find(({ id }) => id === product.id)
      writeFields({ 'lpb-cost-input': getEffectiveUnitCost(product, listed?.cost) })
      takePieces('lpb-qty-input', pieces, '')
    },
    choice: {
      // Reading through shared looks the pick up again by its id, so this may be a newer record
      // than the one that hold() received. Compare ids, not objects.
      held: () => shared.selectedLpbProduct,
      // Object.assign runs the setter on shared, which writes to the one set of values behind it.
      hold: (product) => void Object.assign(shared, { selectedLpbProduct: product }),
      next: 'lpb-qty-input',
    },
  },
  label: { scannerTitle: 'Scan Barcode Cetak Label Harga', pick: pickForLabel },
  so: {
    scannerTitle: 'Scan Barcode Stock Opname',
    field: 'so-product-search',
    pick: selectVelSoProduct,
  },
  waste: {
    scannerTitle: 'Scan Barcode BAP Barang Rusak',
    field: 'waste-product-search',
    // The product can be ignored, because hold() has already put it in place when this runs.
    pick: (_, pieces) => takeGoods('waste', pieces),
    choice: { held: () => shared.selectedWasteProduct, hold: holdDamaged, next: 'waste-qty-input' },
  },
  'sup-return': {
    scannerTitle: 'Scan Barcode Retur Supplier',
    field: 'sup-return-product-search',
    pick: (_, pieces) => takeGoods('sup-return', pieces),
    choice: { held: () => shared.selectedSupReturnProduct, hold: holdSentBack, next: 'sup-return-qty-input' },
  },
  'repack-origin': {
    scannerTitle: 'Scan Barcode Produk Asal (Bal/Dus)',
    field: 'repack-origin-search',
    offers: isBulkProduct,
    pick: () => {
      // A quantity that was typed before the product was picked is left alone.
      if (readText('repack-qty-origin') === '') writeFields({ 'repack-qty-origin': 1 })
      // hold() has drawn the summary already, but before the 1 was filled in, so it is drawn once
      // more.
      updateRepackSummary()
    },
    choice: {
      held: () => shared.selectedRepackOrigin,
      hold: (product) => {
        shared.selectedRepackOrigin = product
        // Runs for null as well, so the summary follows when other text in the field drops the
        // pick.
        updateRepackSummary()
      },
      next: 'repack-qty-origin',
    },
  },
  'repack-target': {
    scannerTitle: 'Scan Barcode Produk Tujuan (Pcs)',
    field: 'repack-target-search',
    choice: {
      held: () => shared.selectedRepackTarget,
      hold: (product) => {
        shared.selectedRepackTarget = product
        updateRepackSummary()
      },
      next: 'repack-qty-target',
    },
  },
  'item-promo': {
    scannerTitle: 'Scan Barcode Promo Produk',
    field: 'vel-dt-promo-search',
    choice: {
      // The select's value is the pick. An id that is not among the active products reads as no
      // pick.
      held: () => findProduct(activeProducts(), readText(PROMOTED)) ?? null,
      hold: holdPromoted,
      next: 'vel-dt-promo-value',
    },
  },
}

/**
 * Declared below the table that uses it, which works because held() reads it when called, after
 * the whole module has run.
 */
const PROMOTED = 'vel-dt-promo-product-select'

export function contextNamed(name: string): SearchContext {
  // The own-key test keeps inherited names such as "toString" from being taken for an entry. An
  // unknown name gets a title and nothing else: its search offers every active product, and a pick
  // merely closes the list.
  return (Object.hasOwn(CONTEXTS, name) && CONTEXTS[name]) || { scannerTitle: 'Scan Barcode Logistik' }
}

function pickForLabel({ name }: ProductRecord): void {
  writeFields({ 'label-picker-search': name })
  callGlobal('filterLabelProductPicker', name)
}

function holdPromoted(product: ProductRecord | null): void {
  const select = byId(PROMOTED, HTMLSelectElement)
  // A select cannot take a value that none of its options has, and held() would then find no pick.
  // The option is therefore added before the value is written, and just once for each product.
  if (product && ![...select.options].some(({ value }) => value === product.id)) {
    // A priceA of 0 or none gives way to the general price.
    select.add(new Option(`${product.name} — ${plainRupiah(product.priceA || product.price)}`, product.id))
  }
  writeFields({ [PROMOTED]: product?.id ?? '' })
}
