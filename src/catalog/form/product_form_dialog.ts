/*
 * Opens, checks and saves the inventory's product form. On opening, the fields are filled from the
 * product and read back at once into filled and filledWholesale; on saving they are read again,
 * and what differs from those two goes into the stock document. Changes that reach the product
 * while the form is open therefore survive, unless the same field was typed. The order in
 * openProductModal matters: fields, wholesale and photo must stand before the form is read back. A
 * save passes the check of rights, then the busy button, then the tests of the fields.
 */
import {
  DEFAULT_CATEGORY,
  formatRupiahWithPlus,
  marginPercent,
  type ProductRecord,
  randomShortBarcode,
} from '../../domain/index.js'
import { LOCKED_MASK, MASK } from '../../markup/masked_money.js'
import { closeModal, isShown, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  byId,
  emptyOnes,
  focusOnOpening,
  isChecked,
  readNumber,
  readText,
  setDisabled,
  setShown,
  setTone,
  warn,
  whileBusy,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import { hasRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import type { ProductFields } from '../../store/stock/product_fields.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { barcodeHolder, changedFields, productById, withProductRight } from '../product_changes.js'
import { NO_WHOLESALE, tierFieldsOf, type Wholesale, wholesaleOf } from './product_form_rules.js'
import { clearProductImage, showProductImage } from './product_photo.js'

const DIALOG = 'modal-product-form'
const WHOLESALE_FIELDS = 'product-form-wholesale-fields'

/** What the form was filled with. */
let filled: ReturnType<typeof readForm> | undefined
/**
 * Undefined after opening means that the wholesale shown isn't stored as a tier yet, so
 * changedTiers has nothing to compare it with.
 */
let filledWholesale: Wholesale | undefined

/**
 * Both sets name the same properties, so that either one fully undoes the other when the next user
 * opens the form.
 */
const OPEN_COST = { type: 'number', placeholder: '0', title: 'Harga Modal / Beli (HPP)' }
const MASKED_COST = { type: 'password', placeholder: MASK, title: 'Harga modal (HPP) disensor untuk kasir' }

/**
 * Without an id the form opens for a new product; with an id that isn't found it doesn't open at
 * all.
 */
export function openProductModal(productId?: string | null): void {
  const product = productById(productId ?? '')
  if (productId && !product) return
  Object.assign(byId('product-form-cost'), hasRight('VIEW_FINANCIALS') ? OPEN_COST : MASKED_COST)
  fillForm(product)
  const wholesale = product ? wholesaleOf(product) : NO_WHOLESALE
  fillWholesale(wholesale)
  if (product) showProductImage(product)
  else clearProductImage()
  // Read back from the page, not taken from the product, so that defaults don't look like typing:
  // an empty unit is shown and read as Pcs on both sides. The photo must be shown before this,
  // because its data is one of the fields.
  filled = readForm()
  // A price that isn't stored as a tier yet, such as one of older versions, becomes one with any save.
  const isTier = product?.autoSwitchTier && product.priceB > 0
  filledWholesale = wholesale.isOn && !isTier ? undefined : readWholesale()
  updateMarginPreview()
  openModal(DIALOG)
  // Not awaited: the form opens with the stock known now.
  void freshStock()
  focusOnOpening('product-form-name')
}

export function generateRandomBarcodeForForm(): void {
  writeFields({ 'product-form-barcode': randomShortBarcode() })
}

/**
 * With a cost of 12,000 and a price of 10,000 it shows a profit of -2,000 and -20%, a share of the
 * price and not of the cost.
 */
export function updateMarginPreview(): void {
  const [cost, price] = [amountIn('product-form-cost'), amountIn('product-form-price')]
  const isLoss = price < cost
  const maySee = hasRight('VIEW_FINANCIALS')
  const profit = formatRupiahWithPlus(price - cost)
  writeText('product-margin-nominal', `Laba: ${maySee ? profit : LOCKED_MASK}`)
  writeText('product-margin-pct', `(${maySee ? marginPercent(cost, price) : '••'}%)`)
  // Without the right the tone stays plain, because it would tell of a loss that the mask hides.
  setTone('product-margin-preview', maySee && isLoss ? 'bad' : 'plain')
}

/** Shows or hides the wholesale fields; without an argument, the opposite of now. */
export function toggleProductFormWholesale(shown = !isShown(WHOLESALE_FIELDS)): void {
  // The switch itself isn't touched here, and readWholesale goes by the switch, not by what is
  // shown.
  setShown(WHOLESALE_FIELDS, shown)
  // A hidden field that breaks its limit would stop the submit without a word.
  setDisabled('product-form-wholesale-min-qty', !shown)
  setDisabled('product-form-wholesale-price', !shown)
}

export function handleSaveProductForm(event?: Event): Promise<void> {
  event?.preventDefault()
  const prompt = 'Otorisasi Menyimpan / Edit Data Master Produk'
  const refusal = 'Akses ditolak: menyimpan atau mengubah produk memerlukan izin kelola produk.'
  return withProductRight({ prompt, refusal }, executeSaveProductForm)
}

/**
 * Asks for no right; handleSaveProductForm does that before it gets here.
 */
export async function executeSaveProductForm(): Promise<void> {
  await whileBusy('btn-save-product', 'Menyimpan...', checkAndSave)
}

/**
 * Each refusal returns before the dialog is closed, so what was typed stays for another try.
 */
async function checkAndSave(): Promise<void> {
  // The lookups by id and barcode below need the products, so the form waits for them.
  await pos.loaded.products
  const fields = readForm()
  const { id, name, barcode } = fields
  const wholesale = readWholesale()
  const missing = emptyOnes('product-form-name', 'product-form-barcode')
  if (missing.length > 0) return warn('Harap isi Nama Produk dan Barcode!', ...missing)
  // The stock is not tested: the form can't change it, and an oversold product must stay editable.
  if (fields.costPrice < 0 || fields.priceA < 0 || (wholesale.isOn && wholesale.price < 0)) {
    return toast('Harga beli, harga jual, grosir, dan stok tidak boleh bernilai negatif!', 'warning')
  }
  const holder = barcodeHolder(barcode, productById(id))
  if (holder) {
    const taken = `Barcode/PLU ${barcode} sudah digunakan oleh produk aktif "${holder.name}"!`
    return toast(`${taken} Harap gunakan barcode unik.`, 'warning')
  }

  const saved = await saveStockDocument(({ correct }) => {
    // Looked up again at the moment of writing, since the product may have changed since the form
    // was opened.
    const existing = productById(id)
    const { barcodeDus, ...tiers } = changedTiers(wholesale, existing)
    const product = correct({ ...changedFields(fields, filled), ...tiers, id: existing?.id ?? '' })
    // An emptied code is '' and must be stored; undefined alone means that the carton's code
    // wasn't touched.
    if (barcodeDus !== undefined) product.barcodeDus = barcodeDus
    return {}
  })
  if (!saved.success) return toast(saved.error, 'error')
  refreshProductScreens()
  closeModal(DIALOG)
  toast(`Produk "${name}" berhasil disimpan!`)
}

function fillForm(product: ProductRecord | undefined): void {
  const [stock, unit] = [product?.stock ?? 0, product?.unit || 'Pcs']
  writeText('product-modal-title', product ? `Edit Produk (${product.name})` : 'Tambah Produk Baru')
  // An empty id marks a new product for the save. A cost or price of 0 is shown as 0, but a
  // minimum stock of 0 becomes 5.
  writeFields({
    'product-form-id': product?.id ?? '',
    'product-form-name': product?.name ?? '',
    'product-form-barcode': product?.barcode ?? randomShortBarcode(),
    'product-form-category': product?.category || DEFAULT_CATEGORY,
    'product-form-unit': unit,
    'product-form-cost': product?.costPrice ?? '',
    'product-form-price': product?.price ?? '',
    'product-form-stock': stock,
    'product-form-min-stock': product?.minStock || 5,
    'product-form-description': product?.description ?? '',
  })
  writeText('product-form-current-stock-val', `${stock} ${unit}`)
  setShown('product-form-current-stock-info', product !== undefined)
}

/**
 * A 0 is shown as an empty field, which readWholesale turns into 0 again, so the round trip
 * changes nothing.
 */
function fillWholesale({ isOn, minQty, price, barcode }: Wholesale): void {
  writeFields({
    'product-form-has-wholesale': isOn,
    'product-form-wholesale-min-qty': minQty || '',
    'product-form-wholesale-price': price || '',
    'product-form-wholesale-barcode': barcode,
  })
  // The state is given outright; a plain toggle would depend on the product shown before.
  toggleProductFormWholesale(isOn)
}

/**
 * The stock is shown but not read. A minimum stock of 7.9 becomes 7, and 0.5 is cut to 0 and so
 * becomes 5.
 */
function readForm() {
  return {
    id: readText('product-form-id'),
    name: readText('product-form-name'),
    barcode: readText('product-form-barcode'),
    category: readText('product-form-category') || DEFAULT_CATEGORY,
    unit: readText('product-form-unit') || 'Pcs',
    costPrice: amountIn('product-form-cost'),
    priceA: amountIn('product-form-price'),
    minStock: Math.trunc(amountIn('product-form-min-stock')) || 5,
    description: readText('product-form-description'),
    image: readText('product-form-image-data'),
  }
}

function readWholesale(): Wholesale {
  return {
    isOn: isChecked('product-form-has-wholesale'),
    minQty: Math.trunc(amountIn('product-form-wholesale-min-qty')),
    price: amountIn('product-form-wholesale-price'),
    barcode: readText('product-form-wholesale-barcode'),
  }
}

/** What was typed of the wholesale price since the form was filled. */
function changedTiers(typed: Wholesale, existing: ProductRecord | undefined): ProductFields {
  const tiersOf = (wholesale: Wholesale) => ({ ...tierFieldsOf(wholesale, existing), id: existing?.id ?? '' })
  // Both sides are worked out against the product as it is now, so a tier that came in behind the
  // form cancels out and isn't taken for typing.
  const changed = changedFields(tiersOf(typed), filledWholesale && tiersOf(filledWholesale))
  // Left out, the switches would follow the price, and a pack without one would lose its pieces.
  const { autoSwitchTier = typed.isOn, hasWholesale = typed.isOn } = existing ?? {}
  // The changes come last, so a switch that was flipped in the form wins over the stored one.
  const tiers = { autoSwitchTier, hasWholesale, ...changed }
  // Where the pack has no code, the field shows that of the carton, and takes it away when it is emptied.
  const shown = filledWholesale?.barcode ?? existing?.barcodeDus
  if (!typed.isOn || typed.barcode === shown) return tiers
  // With no pack code and 18990 on the carton, emptying the field clears the carton's code. Typing
  // 555 instead gives the pack that code, and the carton keeps 18990.
  const isCartons = !typed.barcode && !existing?.wholesaleBarcode && existing?.barcodeDus === shown
  return { ...tiers, [isCartons ? 'barcodeDus' : 'wholesaleBarcode']: typed.barcode }
}

/**
 * An empty field counts as 0, which passes the tests for negative amounts.
 */
function amountIn(field: string): number {
  return readNumber(field) ?? 0
}
