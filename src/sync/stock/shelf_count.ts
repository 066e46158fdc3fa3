import { type ProductRecord, plainQuantity, type StockMutationRecord } from '../../domain/index.js'
import { takeStockTurn } from '../../store/disk/writing/stock_turn.js'
import { pos } from '../../store/state/pos.js'
import { hearOfStock } from '../pull/other_tills.js'
import { correctedElsewhere, listenToCorrections } from './corrections_elsewhere.js'
import { nextStockNews } from './reconcile.js'
import { isCorrection, netMovements } from './stock_rules.js'

/**
 * What somebody has counted on the shelf. The figure is the stock of the moment when it was typed. What the other tills
 * had sold by then is gone from the shelf already, so they are asked; what anybody sells later comes off.
 */
export class ShelfCount {
  /** Once the other tills have told what they had sold: without a line, when it is back. */
  readonly heard: Promise<void>
  readonly #typedAt = new Date().toISOString()
  /** What the books said then, once the other tills' sales are in them. */
  #stockThen: number | undefined

  constructor(
    readonly figure: number,
    private readonly productOf: () => ProductRecord | undefined,
  ) {
    listenToCorrections(this.product?.id)
    this.heard = nextStockNews().then(() => this.#noteStockThen())
    void hearOfStock()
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

  /** A sale that was being written when the figure was typed shows by now. */
  #noteStockThen(): Promise<void> {
    return takeStockTurn(async () => {
      const { stock, moved } = this.#books()
      this.#stockThen = stock - moved
    })
  }

  /** The stock, and how much of it this till has moved since. No correction of the books moves anything on the shelf. */
  #books(): { stock: number; moved: number } {
    const { id = '', stock = 0 } = this.product ?? {}
    const isEarlier = ({ createdAt }: StockMutationRecord) => createdAt < this.#typedAt
    const firstEarlier = pos.mutations.findIndex(isEarlier)
    const later = pos.mutations.slice(0, firstEarlier < 0 ? undefined : firstEarlier)
    const isOfBooks = correctionsAmong(later)
    const sumOf = (movements: StockMutationRecord[]) => netMovements(movements).get(id) ?? 0
    return {
      stock: stock - sumOf(later.filter(isOfBooks)) - correctedElsewhere(id),
      moved: sumOf(later.filter((movement) => !isOfBooks(movement))),
    }
  }
}

/** With a delivery that was entered by mistake goes its reversal. */
function correctionsAmong(movements: readonly StockMutationRecord[]): (movement: StockMutationRecord) => boolean {
  const reversed = new Set(movements.filter(isCorrection).flatMap(({ lpbId }) => lpbId ?? []))
  return (movement) => isCorrection(movement) || reversed.has(movement.lpbId ?? '')
}
