import { firstPresent, type PlainRecord, toFiniteNumber, toPlainRecord, toTrimmedText } from '../domain/index.js'

/** Reads a record that is to be printed. Screens, storage and older versions name one field apart, so keys come in lists. */
export class Fields {
  readonly #record: PlainRecord

  constructor(record: unknown) {
    this.#record = toPlainRecord(record)
  }

  /** The first text that isn't blank, trimmed. */
  text(...keys: string[]): string {
    return firstFilled(...keys.map((key) => this.#record[key]))
  }

  /** The first number that isn't 0. */
  amount(...keys: string[]): number {
    return keys.map((key) => toFiniteNumber(this.#record[key])).find(Boolean) ?? 0
  }

  /** The number of the first key that is present, even a 0. */
  given(...keys: string[]): number | undefined {
    const value = firstPresent(this.#record, ...keys)
    return value === undefined ? undefined : toFiniteNumber(value)
  }

  part(key: string): Fields {
    return new Fields(this.#record[key])
  }

  list(key: string): Fields[] {
    const items = this.#record[key]
    return Array.isArray(items) ? items.map((item) => new Fields(item)) : []
  }
}

export function firstFilled(...values: unknown[]): string {
  return values.map(toTrimmedText).find(Boolean) ?? ''
}
