/** A long map that is never changed, under a short one of its changes: to copy or store it takes only those. */
export class LayeredMap<Value> {
  constructor(
    readonly base: ReadonlyMap<string, Value> = new Map(),
    /** A key without a value has been deleted. */
    readonly changes = new Map<string, Value | undefined>(),
  ) {}

  get isEmpty(): boolean {
    return this[Symbol.iterator]().next().done === true
  }

  get(key: string): Value | undefined {
    return this.changes.has(key) ? this.changes.get(key) : this.base.get(key)
  }

  has(key: string): boolean {
    return this.get(key) !== undefined
  }

  set(key: string, value: Value | undefined): void {
    if (value === this.base.get(key)) this.changes.delete(key)
    else this.changes.set(key, value)
  }

  delete(key: string): void {
    this.set(key, undefined)
  }

  *[Symbol.iterator](): Generator<[string, Value]> {
    for (const entry of this.base) if (!this.changes.has(entry[0])) yield entry
    for (const [key, value] of this.changes) if (value !== undefined) yield [key, value]
  }
}
