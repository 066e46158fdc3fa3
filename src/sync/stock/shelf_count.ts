import type { ProductRecord, StockMutationRecord } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { inServerTime } from '../connection/server_clock.js'
import { hearOfStock } from '../pull/other_tills.js'
import { movedAt } from '../rows/goods_rows.js'
import { listenToMovements, movedElsewhere } from './moved_elsewhere.js'
import { nextStockNews } from './reconcile.js'
import { isCount, shelfStock } from './shelf_stock.js'

/**
 * What somebody has counted on the shelf. The figure is the stock of the moment when it was typed; what anybody sells later
 * comes off, and what was sold before it has left the shelf, whenever this till hears of it.
 */
export class ShelfCount {
  /** Once the other tills have told what they had sold: without a line, when it is back. */
  readonly heard: Promise<void>
  readonly typedAt = new Date().toISOString()

  constructor(
    readonly figure: number,
    private readonly productOf: () => ProductRecord | undefined,
  ) {
    listenToMovements(this.product?.id)
    this.heard = nextStockNews()
    void hearOfStock()
  }

  get product(): ProductRecord | undefined {
    return this.productOf()
  }

  /** What lies on the shelf now: less than nothing only if it was counted so. */
  get now(): number {
    const own = this.#enteredSince().map((movement) => ({ ...movement, timestamp: movedAt(movement) }))
    const { id = '' } = this.product ?? {}
    return shelfStock(this.figure, inServerTime(this.typedAt), [...own, ...movedElsewhere(id)])
  }

  /** Once this count or a later one is in the books, only they tell what lies on the shelf. */
  get isOver(): boolean {
    const { typedAt, figure } = this
    const isThis = ({ timestamp, soData }: StockMutationRecord) => timestamp === typedAt && soData?.counted === figure
    return this.#enteredSince().some((each) => isCount(each) && (each.timestamp > typedAt || isThis(each)))
  }

  #enteredSince(): StockMutationRecord[] {
    const { id } = this.product ?? {}
    const firstEarlier = pos.mutations.findIndex(({ createdAt }) => createdAt < this.typedAt)
    return pos.mutations
      .slice(0, firstEarlier < 0 ? undefined : firstEarlier)
      .filter(({ productId }) => productId === id)
  }
}
