import { DEFAULT_CATEGORY, randomBarcode } from '../../domain/index.js'
import { costRight } from '../../markup/masked_money.js'
import { beginDraftOf, endDraftOf, tellOfDrafts } from '../../shell/dialogs/drafts.js'
import {
  byId,
  focusOnOpening,
  isChecked,
  readNumber,
  readText,
  selectTab,
  setShown,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { hasRight } from '../../shell/rights.js'
import type { ProductFields } from '../../store/stock/product_fields.js'
import { productById } from '../product_changes.js'
import { showFilledPhoto } from './editor_photo.js'
import { minimumOfB } from './editor_rules.js'
import { syncMarkupFromCost, syncMarkupFromPrices } from './markup_calculator.js'
import { beginStock, openStock, STOCK_FIELD } from './stock_field.js'

export const PRODUCT_FORM = 'prod-tab-content-form'

/** What the form was filled with. */
export let filledProduct: ReturnType<typeof readProductForm> | undefined

/** By product: the prices that its form was last filled with. */
const filledPrices = new Map<string, string>()

/** A markup gives the cost away, since the price stands beside it. */
const COST_FIELDS = ['vel-prod-cost', 'vel-prod-markup-a', 'vel-prod-markup-b', 'vel-prod-markup-c']

/** What was half done for a new product comes back; for one that was scanned, behind its own code. */
export function resetVelProductForm(barcode = ''): void {
  emptyForm()
  if (barcode) writeFields({ 'vel-prod-barcode': barcode })
  beginForm(barcode)
  tellOfDrafts(PRODUCT_FORM)
}

export function emptyForm(): void {
  writeFields({
    'vel-prod-id': '',
    'vel-prod-barcode': randomBarcode(),
    'vel-prod-category': DEFAULT_CATEGORY,
    'vel-prod-name': '',
    'vel-prod-cost': '',
    'vel-prod-unit': 'Bks',
    'vel-prod-carton-barcode': '',
    'vel-prod-carton-qty': '',
    'vel-prod-stock': 0,
    'vel-prod-stock-edit': '',
    'vel-prod-price-a': 0,
    'vel-prod-price-b': 0,
    'vel-prod-price-c': 0,
    'vel-prod-min-b': 0,
    'vel-prod-min-c': 0,
    'vel-prod-auto-switch': false,
    'vel-prod-image-data': '',
  })
  finishForm('Tambah Produk Baru (Default Harga Satuan)', '0 Bks')
}

export function editVelProduct(id: string): void {
  const product = productById(id)
  if (!product) return
  const [category, unit] = [product.category || DEFAULT_CATEGORY, product.unit || 'Pcs']
  offerChoice('vel-prod-category', category)
  offerChoice('vel-prod-unit', unit)
  writeFields({
    'vel-prod-id': product.id,
    'vel-prod-barcode': product.barcode,
    'vel-prod-category': category,
    'vel-prod-name': product.name,
    'vel-prod-cost': product.costPrice,
    'vel-prod-unit': unit,
    'vel-prod-carton-barcode': product.barcodeDus ?? '',
    'vel-prod-carton-qty': product.dusQty || '',
    'vel-prod-stock': product.stock,
    'vel-prod-stock-edit': product.stock,
    'vel-prod-price-a': product.price || product.priceA,
    'vel-prod-price-b': product.priceB,
    'vel-prod-price-c': product.priceC,
    'vel-prod-min-b': minimumOfB(product),
    'vel-prod-min-c': product.minQtyC,
    'vel-prod-auto-switch': product.autoSwitchTier,
    'vel-prod-image-data': product.image ?? '',
  })
  finishForm(`Edit Produk: ${product.name}`, `${product.stock} ${unit}`)
  selectTab('products', 'form')
  beginForm(product.id)
  openStock(PRODUCT_FORM)
  tellOfDrafts(PRODUCT_FORM)
}

/** The product as the form describes it. Stock is no part of it. */
export function readProductForm() {
  const amount = (field: string) => Math.max(0, readNumber(field) ?? 0)
  const priceB = amount('vel-prod-price-b')
  const autoSwitchTier = isChecked('vel-prod-auto-switch')
  return {
    id: readText('vel-prod-id'),
    barcode: readText('vel-prod-barcode'),
    name: readText('vel-prod-name'),
    category: readText('vel-prod-category') || DEFAULT_CATEGORY,
    unit: readText('vel-prod-unit') || 'Bks',
    costPrice: amount('vel-prod-cost'),
    priceA: amount('vel-prod-price-a'),
    priceB,
    minQtyB: Math.trunc(amount('vel-prod-min-b')),
    priceC: amount('vel-prod-price-c'),
    minQtyC: Math.trunc(amount('vel-prod-min-c')),
    autoSwitchTier,
    hasWholesale: autoSwitchTier && priceB > 0,
    barcodeDus: readText('vel-prod-carton-barcode'),
    dusQty: readNumber('vel-prod-carton-qty') ?? 0,
    image: readText('vel-prod-image-data'),
  } satisfies ProductFields
}

function finishForm(heading: string, stock: string): void {
  const isEditing = readText('vel-prod-id') !== ''
  writeText('vel-prod-form-heading', heading)
  writeText('vel-prod-current-stock-badge', stock)
  writeFields({ 'vel-prod-stock-reason': 'Salah input LPB', 'vel-prod-stock-note': '' })
  setShown('vel-prod-manual-stock-card', isEditing)
  setShown('btn-vel-prod-direct-print', isEditing)
  setShown('btn-vel-prod-save-print', !isEditing)
  const masksCost = isEditing && !hasRight(costRight('MANAGE_PRODUCTS'))
  for (const field of COST_FIELDS) byId(field).toggleAttribute('data-masked', masksCost)
  syncMarkupFromPrices()
  filledProduct = readProductForm()
}

function beginForm(record: string): void {
  const prices = ['a', 'b', 'c'].map((tier) => readText(`vel-prod-price-${tier}`)).join()
  // What waits since an hour ago must not undo a price that somebody has set meanwhile.
  if (filledPrices.get(record) !== prices) endDraftOf(PRODUCT_FORM, record)
  filledPrices.set(record, prices)
  const typed = beginDraftOf(PRODUCT_FORM, record)
  // The cost may have changed since a markup was typed, or the price since a cost was.
  syncMarkupFromCost()
  beginStock(typed.has(STOCK_FIELD))
  showFilledPhoto()
  // The prices lie below the fold: what waits there must not be saved unseen.
  focusOnOpening([...typed.keys()].find((field) => byId(field).checkVisibility()) ?? null)
}

/** An imported category or unit that the list lacks would be lost by the next save. */
function offerChoice(field: string, value: string): void {
  const select = byId(field, HTMLSelectElement)
  if (![...select.options].some((option) => option.value === value)) select.add(new Option(value, value))
}
