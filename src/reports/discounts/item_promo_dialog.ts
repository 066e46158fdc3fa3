/*
 * Sets, lists and ends discounts that belong to single products. The fields on the page hold the
 * state of the form: rendering reads the search text and the pick back from them, so a field has
 * to be changed before renderItemPromoTab runs. Saving and both ways of ending a promotion meet in
 * setPromotion, which writes the products first and touches the cart and the screens after a
 * successful write.
 */
import {
  findProduct,
  formatLocalIsoDate,
  isNamedBy,
  normalizeProductRecord,
  type ProductRecord,
  readDiscountType,
  readDiscountValue,
  resolveProductPromo,
} from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { beginDraft } from '../../shell/dialogs/drafts.js'
import { toast } from '../../shell/notices/toast.js'
import {
  readNumber,
  readText,
  refuse,
  renderInto,
  setShown,
  warn,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { posStore } from '../../store/live/cart_store.js'
import { activeProducts } from '../../store/state/active_products.js'
import { pos } from '../../store/state/pos.js'
import { isDiscountMeant } from './discount_question.js'
import { productChoices, promoList } from './item_promo_markup.js'

type Promotion = Pick<ProductRecord, 'promoDiscountType' | 'promoDiscountValue' | 'promoEndDate'>

export const ITEM_PROMO_FORM = 'vel-dt-pane-item-promo'
const SELECT = 'vel-dt-promo-product-select'
const SEARCH = 'vel-dt-promo-search'
const END = 'vel-dt-promo-end'

/** A product's normaliser drops the other fields of a promotion that is worth nothing. */
const NO_PROMOTION: Promotion = { promoDiscountValue: 0 }

export function emptyItemPromo(): void {
  writeFields({ [SEARCH]: '', [SELECT]: '', 'vel-dt-promo-type': 'percent', 'vel-dt-promo-value': '', [END]: '' })
  renderItemPromoTab()
  beginDraft(ITEM_PROMO_FORM)
}

export function renderItemPromoTab(): void {
  const products = activeProducts()
  const term = readText(SEARCH).toLowerCase()
  const matches = products.filter((product) => isMeant(product, term))
  // The pick is read before the options are replaced, so it survives a narrower search as long as
  // its product is still among the listed matches.
  renderInto(SELECT, productChoices(matches, readText(SELECT)))

  // Taken from all active products and not from the matches: the badge and the list stay the same
  // while someone searches.
  const promoted = products.filter((product) => hasPromotion(product) && resolveProductPromo(product).active)
  writeText('vel-dt-promo-count-badge', promoted.length)
  setShown('btn-clear-all-item-promos', promoted.length > 0)
  renderInto('vel-dt-promo-list', promoList(promoted))
}

export async function saveItemPromo(): Promise<void> {
  const [productId, value] = [readText(SELECT), readNumber('vel-dt-promo-value') ?? 0]
  const typed = readText(SEARCH)
  // Has to precede the next check, which would also catch this case but point at the list instead
  // of the typed text.
  if (!productId && typed) return warn(`"${typed}" belum dipilih dari daftar produk.`, SEARCH)
  if (!productId) return warn('Pilih produk terlebih dahulu.', SELECT)
  if (value <= 0) return warn('Masukkan nilai diskon yang valid (> 0).', 'vel-dt-promo-value')
  const [type, endDate] = [readDiscountType(readText('vel-dt-promo-type')), readText(END)]
  // Dates in the form 2026-11-10 sort as text. On that day 2026-11-09 is refused, 2026-11-10 still
  // passes, and an empty date skips the check.
  if (endDate && endDate < formatLocalIsoDate()) return warn('Tanggal akhir promo sudah lewat.', END)
  if (!(await isDiscountMeant(type, value))) return
  // Looked up after the question, because the products may have changed while it was open.
  const product = findProduct(pos.products, productId)
  if (!product) return refuse('Produk tidak ditemukan.')

  const isSaved = await setPromotion([product], {
    promoDiscountType: type,
    promoDiscountValue: readDiscountValue(type, value),
    promoEndDate: endDate,
  })
  if (!isSaved) return
  writeFields({ 'vel-dt-promo-value': '', [SEARCH]: '' })
  renderItemPromoTab()
  beginDraft(ITEM_PROMO_FORM)
  toast(`Promo berhasil dipasang pada ${product.name}.`)
}

export async function removeItemPromo(productId: string): Promise<void> {
  const product = findProduct(pos.products, productId)
  if (!product || !(await setPromotion([product], NO_PROMOTION))) return
  renderItemPromoTab()
  toast(`Promo pada ${product.name} dimatikan.`, 'info')
}

/** Ends every promotion, also the expired ones that the list doesn't show. */
export async function clearAllItemPromos(): Promise<void> {
  const promoted = pos.products.filter(hasPromotion)
  if (!(await setPromotion(promoted, NO_PROMOTION))) return
  renderItemPromoTab()
  toast(`${promoted.length} promo produk berhasil dimatikan.`, 'info')
}

/** False, with the reason on the screen, when nothing was written. */
async function setPromotion(products: readonly ProductRecord[], promotion: Promotion): Promise<boolean> {
  const updatedAt = new Date().toISOString()
  // Works on copies, so after a failed write the records in the store still hold their old
  // promotion.
  const changed = products.map((product) =>
    normalizeProductRecord({ ...product, ...promotion, updatedAt, synced: false }),
  )
  const saved = await pos.saveRecords({ products: changed })
  if (!saved.success) {
    refuse(saved.error)
    return false
  }
  posStore.takePromotionsOf(changed)
  refreshScreens('renderTouchGrid', 'renderPosCart')
  return true
}

/** A pick in the search's list leaves "name (barcode)" in the field. */
function isMeant(product: ProductRecord, term: string): boolean {
  // The caller passes the term in lower case. For a product Kopi with barcode 123 the picked text
  // is "kopi (123)"; without a barcode the id takes its place.
  const { id, name, barcode } = product
  const isPicked = term === `${name} (${barcode || id})`.toLowerCase()
  return isPicked || isNamedBy(product, term)
}

/**
 * Goes by the value alone: a promotion past its end date still counts, and a missing value is 0.
 */
function hasPromotion({ promoDiscountValue = 0 }: ProductRecord): boolean {
  return promoDiscountValue > 0
}
