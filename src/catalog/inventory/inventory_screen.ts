/*
 * Connects the inventory store, the product repository and the elements of the inventory tab.
 * Loading and deleting go through the repository first and then into the store, while search and
 * category go straight to the store. Every change ends in a render, which writes the two counts
 * from the store and has the table drawn by its own module. One shared instance is created when
 * the module loads, and it subscribes to the store at once.
 */
import { lookup } from '../../globals.js'
import { optional, writeText } from '../../shell/page_elements.js'
import { inventoryStore } from '../../store/live/inventory_store.js'
import { productRepository } from '../../store/repositories/product_repository.js'
import { renderInventoryTable } from './inventory_table.js'

const ELEMENT_IDS = {
  tableBodyId: 'inventory-table-body',
  totalProductsLabelId: 'inventory-total-count',
  lowStockCountLabelId: 'inventory-low-stock-count',
}

/** Keeps the table in step with the inventory store. */
export class InventoryScreen {
  readonly inventoryStore: typeof inventoryStore
  readonly productRepo: typeof productRepository
  readonly lpbWidget: { open(): unknown } | undefined
  readonly config: typeof ELEMENT_IDS

  constructor(
    store = inventoryStore,
    productRepo = productRepository,
    lpbWidget?: InventoryScreen['lpbWidget'],
    config: Partial<typeof ELEMENT_IDS> = {},
  ) {
    this.inventoryStore = store
    this.productRepo = productRepo
    this.lpbWidget = lpbWidget
    this.config = { ...ELEMENT_IDS, ...config }
    // This comes last because render reads the store and the config from the fields set above.
    this.inventoryStore.subscribe(() => this.render())
  }

  async loadProducts(): Promise<number> {
    return this.inventoryStore.setProducts(await this.productRepo.getProducts()).length
  }

  handleSearch(query: string): void {
    this.inventoryStore.search(query, this.inventoryStore.selectedCategory)
    this.render()
  }

  handleCategoryFilter(category: string): void {
    // "Semua" stands for no category and becomes null. The current search text is passed along so
    // that it survives the change.
    this.inventoryStore.search(this.inventoryStore.searchQuery, category === 'Semua' ? null : category)
    this.render()
  }

  /** Removes the record from this device. The tab's own buttons only make a product inactive. */
  async deleteProduct(id: string): Promise<boolean> {
    const isDeleted = await this.productRepo.deleteProduct(id)
    // The store follows only when the repository reports success, so a failed deletion leaves the
    // product on screen.
    if (isDeleted) {
      this.inventoryStore.deleteProduct(id)
      this.render()
    }
    return isDeleted
  }

  openInboundLogisticsModal(): void {
    // The global widget is looked up at each call, so it may be registered after this object is
    // made. With neither widget, nothing opens.
    const widget = this.lpbWidget ?? lookup('lpbModalWidget')
    widget?.open()
  }

  render(): void {
    const total = optional(this.config.totalProductsLabelId)
    const low = optional(this.config.lowStockCountLabelId)
    if (total) writeText(total, this.inventoryStore.getFilteredProducts().length)
    if (low) writeText(low, this.inventoryStore.getLowStockProducts().length)
    if (optional(this.config.tableBodyId)) renderInventoryTable()
  }
}

export const inventoryScreen = new InventoryScreen()
