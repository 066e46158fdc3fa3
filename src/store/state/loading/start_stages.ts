const STAGES = ['products', 'documents', 'sales', 'all'] as const

export type Stage = (typeof STAGES)[number]

/**
 * How far the records of the object store have come into `pos`. Each stage includes those before it. A stage also
 * ends when its records couldn't be read, so no promise rejects or stays open.
 */
export class StartStages {
  /** Whether every list has been read from the object store. Whatever exports or deletes refuses without it. */
  isComplete = false

  readonly #open = new Map<Stage, () => void>()

  /** The catalogue and the settings. */
  readonly products = this.#wait('products')
  /** Closings, staff, members, debts: every list but the sales and the stock movements. */
  readonly documents = this.#wait('documents')
  readonly sales = this.#wait('sales')
  readonly all = this.#wait('all')

  /** For a state that nobody has started: there is nothing to wait for. */
  static ended(): StartStages {
    const stages = new StartStages()
    stages.end('all')
    return stages
  }

  /** For code that can't wait: whether the stage has ended. */
  has(stage: Stage): boolean {
    return !this.#open.has(stage)
  }

  end(stage: Stage): void {
    for (const passed of STAGES.slice(0, STAGES.indexOf(stage) + 1)) {
      this.#open.get(passed)?.()
      this.#open.delete(passed)
    }
  }

  #wait(stage: Stage): Promise<void> {
    return new Promise((resolve) => this.#open.set(stage, resolve))
  }
}
