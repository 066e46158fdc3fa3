/*
 * Connects the cart's page elements to the code behind them and keeps the drawn cart in step with
 * the store. Clicks go to the controller; when the cart store reports a change, its subscriber
 * here draws the cart again, so no handler draws by itself. The markup from the two render pairs
 * has to be in the page before mount, which looks up the elements by id. One shared instance is
 * made when the module loads.
 */
import type { SafeHtml } from '../../domain/index.js'
import { byId } from '../../shell/page_elements.js'
import { type PosStore, posStore } from '../../store/live/cart_store.js'
import { inventoryStore } from '../../store/live/inventory_store.js'
import { type MemberModalWidget, memberModalWidget } from '../members/member_dialog.js'
import {
  bindFavourites,
  closeQuickFavModal,
  favouritePaging,
  loadMoreQuickFavProducts,
  openQuickFavModal,
  QUICK_FAV_PAGE_SIZE,
  renderQuickFavPicker,
} from '../quick/favourites_dialog.js'
import {
  drawQuickProducts,
  getQuickFavoriteIds,
  onQuickProductTapped,
  saveQuickFavoriteIds,
} from '../quick/quick_products.js'
import { cartMarkup, cockpitMarkup } from './cart_cockpit_markup.js'
import { type PosCashierModalWidget, posCashierModalWidget } from './cart_controller.js'
import { bindRowControls } from './cart_row_controls.js'
import { CART_BODY, drawCart, PARK_BUTTONS, PAY_BUTTONS } from './cart_view.js'
import { bindMemberRow } from './member_row.js'

/** Shows the cart and leads its controls to the controller, which decides. */
export class CartCockpit {
  static readonly QUICK_FAV_PAGE_SIZE = QUICK_FAV_PAGE_SIZE
  static #instance: CartCockpit | undefined

  readonly posStore: PosStore
  readonly cashierWidget: PosCashierModalWidget
  readonly memberWidget: MemberModalWidget
  /**
   * Guards the bindings: it is set before the first of them, so a further call to mount only
   * redraws.
   */
  isMounted = false

  readonly getQuickFavoriteIds = getQuickFavoriteIds
  readonly saveQuickFavoriteIds = saveQuickFavoriteIds
  readonly renderQuickProductsUI = drawQuickProducts
  readonly openQuickFavModal = openQuickFavModal
  readonly closeQuickFavModal = closeQuickFavModal
  readonly loadMoreQuickFavProducts = loadMoreQuickFavProducts
  readonly renderQuickFavPicker = renderQuickFavPicker

  /**
   * The defaults are the shared widgets and store; other ones can be passed in for a cockpit of
   * its own.
   */
  constructor(cart = posStore, cashierWidget = posCashierModalWidget, memberWidget = memberModalWidget) {
    this.posStore = cart
    this.cashierWidget = cashierWidget
    this.memberWidget = memberWidget
  }

  static getInstance(): CartCockpit {
    CartCockpit.#instance ??= new CartCockpit()
    return CartCockpit.#instance
  }

  /**
   * Reads the dialog's paging on each access, so the value follows when more products are loaded.
   */
  get quickFavRenderLimit(): number {
    return favouritePaging.limit
  }

  renderSafeHtml(): SafeHtml {
    return cartMarkup
  }

  render(): string {
    return cartMarkup.html
  }

  renderCockpitSafeHtml(): SafeHtml {
    return cockpitMarkup
  }

  renderCockpit(): string {
    return cockpitMarkup.html
  }

  /**
   * Bound twice, one click on the park button would toggle twice, parking the cart and bringing it
   * straight back.
   */
  mount(): void {
    if (this.isMounted) {
      this.renderCartUI()
      return
    }
    this.isMounted = true
    bindRowControls(byId(CART_BODY), this.cashierWidget)
    bindMemberRow(this.memberWidget)
    this.#bindButtons()
    bindFavourites()
    onQuickProductTapped((product) => this.cashierWidget.addToCart(product, 1))
    // Stock changes redraw only the quick products, and cart changes only the cart.
    inventoryStore.subscribe(drawQuickProducts)
    this.posStore.subscribe(() => this.renderCartUI())
    // Draws once now, so the page doesn't show the markup's zeros until the first change.
    this.renderCartUI()
    drawQuickProducts()
  }

  renderCartUI(): void {
    drawCart(this.posStore)
  }

  destroy(): void {
    this.isMounted = false
  }

  #bindButtons(): void {
    const till = this.cashierWidget
    // The same action can have a button in the wide and in the narrow layout, so one handler is
    // bound to each id.
    const onClick = (ids: readonly string[], run: () => void) => {
      for (const id of ids) byId(id).addEventListener('click', run)
    }
    onClick(PARK_BUTTONS, () => till.togglePendingCart())
    onClick(['btn-void-cart-desktop', 'btn-void-cart-mob'], () => till.requestVoidCart())
    onClick(PAY_BUTTONS, () => till.handleMainPayClick())
    for (const key of document.querySelectorAll<HTMLElement>('.btn-quick-tender')) {
      const { tender } = key.dataset
      // Data attributes are text: "50000" becomes the number 50000, while "exact" is passed on as
      // the word.
      key.addEventListener('click', () => till.quickTenderAction(tender === 'exact' ? tender : Number(tender)))
    }
  }
}

export const cartCockpit = CartCockpit.getInstance()
