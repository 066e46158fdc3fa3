import { type ProductRecord, plainQuantity, type StockMutationRecord } from '../../domain/index.js'
import { takeStockTurn } from '../../store/disk/writing/stock_turn.js'
import { pos } from '../../store/state/pos.js'
import { hearOfStock, inTime } from '../pull/other_tills.js'
import { netMovements } from './stock_rules.js'

/**
 * What somebody has counted on the shelf. The figure is the stock of the moment when it was typed. What the other tills
 * had sold by then is gone from the shelf already, so they are asked; what anybody sells later comes off.
 */
export class ShelfCount {
  /** Until the other tills have told what they had sold, or can't be asked. */
  readonly heard: Promise<void>
  readonly #typedAt = new Date().toISOString()
  /** What the books said then, once the other tills' sales are in them. */
  #stockThen: number | undefined

  constructor(
    readonly figure: number,
    private readonly productOf: () => ProductRecord | undefined,
  ) {
    this.heard = this.#hear()
  }

  get product(): ProductRecord | undefined {
    return this.productOf()
  }

  /** What lies on the shelf now: less than nothing only if it was counted so. */
  get now(): number {
    const { stock, moved } = this.#books()
    const stockThen = this.#stockThen ?? stock - moved
    return Math.max(Math.min(0, this.figure), plainQuantity(this.figure + stock - stockThen))
  }

  async #hear(): Promise<void> {
    await hearOfStock()
    // A sale that was being written when the figure was typed shows by now.
    await takeStockTurn(async () => {
      const { stock, moved } = this.#books()
      this.#stockThen = stock - moved
    })
  }

  /** The stock, and how much of it this till has moved since. A correction of the books moves nothing on the shelf. */
  #books(): { stock: number; moved: number } {
    const { id = '', stock = 0 } = this.product ?? {}
    const isEarlier = ({ createdAt }: StockMutationRecord) => createdAt < this.#typedAt
    const firstEarlier = pos.mutations.findIndex(isEarlier)
    const later = pos.mutations.slice(0, firstEarlier < 0 ? undefined : firstEarlier)
    const sumOf = (movements: StockMutationRecord[]) => netMovements(movements).get(id) ?? 0
    return {
      stock: stock - sumOf(later.filter(isCorrection)),
      moved: sumOf(later.filter((movement) => !isCorrection(movement))),
    }
  }
}

/** Before counts are saved. On a slow line, what the other tills had sold comes off later. */
export function untilHeard(counts: readonly ShelfCount[]): Promise<void> {
  return inTime(Promise.all(counts.map(({ heard }) => heard)))
}

function isCorrection({ type }: StockMutationRecord): boolean {
  return /^(SO_|ADJUST)/.test(type)
}
