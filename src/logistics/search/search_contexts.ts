import { getEffectiveUnitCost, type ProductRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { byId, focusField, readText, writeFields } from '../../shell/page_elements.js'
import { plainRupiah } from '../common/stock_text.js'
import { selectVelSoProduct } from '../opname/count_list.js'
import { updateRepackSummary } from '../repack/repack_summary.js'
import { shared } from '../shared_fields.js'
import { selectVelSupReturnProduct, selectVelWasteProduct } from '../waste/goods_forms.js'
import { isBulkProduct } from './search_rules.js'

/** What one dialog makes of the product search. */
export interface SearchContext {
  scannerTitle: string
  /** Takes a scanned code that no product has, and the focus when the whole list opens. */
  field?: string
  /** Narrows the active products further. */
  offers?: (product: ProductRecord) => boolean
  pick?: (product: ProductRecord) => void
  /** The field has been emptied. */
  clear?: () => void
}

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
    pick: pickDelivered,
    // A pick that nobody sees any more would be received with the save.
    clear: () => Object.assign(shared, { selectedLpbProduct: null }),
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
    pick: selectVelWasteProduct,
  },
  'sup-return': {
    scannerTitle: 'Scan Barcode Retur Supplier',
    field: 'sup-return-product-search',
    pick: selectVelSupReturnProduct,
  },
  'repack-origin': {
    scannerTitle: 'Scan Barcode Produk Asal (Bal/Dus)',
    field: 'repack-origin-search',
    offers: isBulkProduct,
    pick: (product) => {
      writeFields({ 'repack-origin-search': repackLabel(product) })
      if (readText('repack-qty-origin') === '') writeFields({ 'repack-qty-origin': 1 })
      setRepackOrigin(product)
      // Out of this search, which would take the scan of the pack for a bale.
      focusField('repack-qty-origin')
    },
    clear: () => setRepackOrigin(null),
  },
  'repack-target': {
    scannerTitle: 'Scan Barcode Produk Tujuan (Pcs)',
    field: 'repack-target-search',
    pick: (product) => {
      writeFields({ 'repack-target-search': repackLabel(product) })
      setRepackTarget(product)
    },
    clear: () => setRepackTarget(null),
  },
  'item-promo': { scannerTitle: 'Scan Barcode Promo Produk', field: 'vel-dt-promo-search', pick: pickForPromotion },
}

export function contextNamed(name: string): SearchContext {
  return (Object.hasOwn(CONTEXTS, name) && CONTEXTS[name]) || { scannerTitle: 'Scan Barcode Logistik' }
}

function pickDelivered(product: ProductRecord): void {
  shared.selectedLpbProduct = product
  writeFields({
    'lpb-product-search': `${product.name} (${product.barcode})`,
    'lpb-cost-input': getEffectiveUnitCost(product),
  })
  focusField('lpb-qty-input')
}

function pickForLabel({ name }: ProductRecord): void {
  writeFields({ 'label-picker-search': name })
  callGlobal('filterLabelProductPicker', name)
}

function pickForPromotion({ id, name, barcode, priceA, price }: ProductRecord): void {
  const select = byId('vel-dt-promo-product-select', HTMLSelectElement)
  if (![...select.options].some(({ value }) => value === id)) {
    select.add(new Option(`${name} — ${plainRupiah(priceA || price)}`, id))
  }
  writeFields({ 'vel-dt-promo-search': `${name} (${barcode || id})`, 'vel-dt-promo-product-select': id })
  focusField('vel-dt-promo-value')
}

function setRepackOrigin(product: ProductRecord | null): void {
  shared.selectedRepackOrigin = product
  updateRepackSummary()
}

function setRepackTarget(product: ProductRecord | null): void {
  shared.selectedRepackTarget = product
  updateRepackSummary()
}

function repackLabel({ name, barcode, sku, id }: ProductRecord): string {
  return `${name} (${barcode || sku || id})`
}
