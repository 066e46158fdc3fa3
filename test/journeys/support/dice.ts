/** Chance that falls the same way each time, so that a failure can be played again. */
export class Dice {
  #state: number

  constructor(seed: number) {
    this.#state = seed
  }

  /** From `low` to `high`, both included. */
  between(low: number, high: number): number {
    this.#state = (Math.imul(this.#state, 1_103_515_245) + 12_345) & 0x7fff_ffff
    return low + Math.floor((this.#state / 0x8000_0000) * (high - low + 1))
  }

  pick<Item>(items: readonly Item[]): Item {
    const item = items[this.between(0, items.length - 1)]
    if (item === undefined) throw new Error('There is nothing to pick from.')
    return item
  }

  /** True so many times in a hundred. */
  falls(percent: number): boolean {
    return this.between(1, 100) <= percent
  }
}
