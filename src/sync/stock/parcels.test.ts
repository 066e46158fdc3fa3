/*
 * Simulates a shop with two tills and a primary on a faulty line, and checks that all stocks end
 * as the shelf that was really sold from. Moves change a device's stock and the shelf together,
 * while syncs change only the devices and the primary. A sync pulls, opens a tally where needed,
 * packs the differences from the baseline and sends them with a mark for the tally. What comes
 * back passes through `newsOfOthers` and the stock rules into stock and baseline. Time and chance
 * belong to the day, so a seed repeats its whole story.
 */
import { expect, test, vi } from 'vitest'
import { type Agreement, firstAgreement } from './agreement.js'
import { LayeredMap } from './layered_map.js'
import { newsOfOthers, packParcel } from './parcels.js'
import { stockAfterPull, stockHeard } from './stock_rules.js'

const DAYS = 1_000
const STEPS = 60
const GOODS = ['KOPI', 'MIE', 'GULA', 'TEH']
const FULL_SHELF = GOODS.map((id): [string, number] => [id, 1000])

type Deltas = [id: string, delta: number][]
type Line = 'good' | 'list cut' | 'request lost' | 'answer lost' | 'doubled' | 'late'
/**
 * After a cut list the parcel itself still gets through. A doubled one arrives at once and again
 * later, a late one only later.
 */
const FAULTS: Line[] = ['list cut', 'request lost', 'answer lost', 'doubled', 'late']

test.each([
  ['as many devices as tills', 0],
  ['a device whose data were copied to another one', 1],
])('on a bad line every stock ends as the shelf, and rests: %s', (_, copies) => {
  for (let seed = 1; seed <= DAYS; seed++) {
    const day = new Day(seed)
    for (let step = 0; step < STEPS; step++) day.step()
    if (copies > 0) day.copyDevice()
    for (let step = 0; step < STEPS; step++) day.step()
    day.end()
    // Everything is settled here, so the extra round of syncs below must not send anything.
    const sent = day.sent
    for (const device of day.devices) device.sync()
    const stocks = [day.primary, ...day.devices.map((device) => device.stocks)]
    const story = `seed ${seed}:\n${day.story.join('\n')}`
    for (const stock of stocks)
      expect(
        GOODS.map((id) => stock.get(id)),
        story,
      ).toEqual([...day.shelf.values()])
    expect(day.sent, story).toBe(sent)
    // Two devices need one tally each. More may exist only where a copy made them share one.
    expect(day.tallies > 2, story).toBe(copies > 0)
  }
})

/** What moves, beside what the devices and the primary make of it. */
class Day {
  readonly shelf = new Map(FULL_SHELF)
  /**
   * Holds the rows of the tallies beside the goods, which is why `tallies` subtracts the goods
   * from its size.
   */
  readonly primary = new Map(FULL_SHELF)
  readonly changedAt = new Map<string, number>()
  readonly story: string[] = []
  readonly devices = [new Device(this, 'K1'), new Device(this, 'K2')]
  #late: { at: number; deltas: Deltas }[] = []
  #state: number
  time = 0
  sent = 0

  constructor(seed: number) {
    this.#state = seed
    // Draws from `Math.random` in the tested code come from the seed as well, or a failing story
    // couldn't be repeated.
    vi.spyOn(Math, 'random').mockImplementation(() => this.random())
  }

  get tallies(): number {
    return this.primary.size - GOODS.length
  }

  step(): void {
    this.pass()
    const device = this.pick(this.devices)
    if (this.random() < 0.6) device.move(this.pick(GOODS), this.pick([-1, -1, -2, -3, 12]))
    // Only while no parcel is still on its way, and before a device has been copied.
    if (this.random() < 0.05 && this.#late.length === 0 && this.devices.length === 2) device.restore()
    if (this.random() < 0.8) device.sync(this.random() < 0.6 ? 'good' : this.pick(FAULTS))
  }

  /** What was unsent then would be sent by both. */
  copyDevice(): void {
    this.end()
    const [first] = this.devices
    const pair = first ? [first, first.copy()] : []
    this.devices.splice(0, 1, ...pair)
    // Two rounds, so that each of the pair also pulls after the other has sent.
    for (const device of [...pair, ...pair]) {
      device.move('KOPI', -1)
      device.sync()
    }
  }

  end(): void {
    while (this.#late.length > 0) this.pass()
    for (const device of [...this.devices, ...this.devices, ...this.devices]) device.sync()
  }

  pass(): void {
    this.time++
    // Arrivals move the time on too, so a due moment can be skipped: with one due at 7, an arrival
    // may take the time from 6 to 7 and the next pass to 8.
    const due = this.#late.filter(({ at }) => at <= this.time)
    this.#late = this.#late.filter(({ at }) => at > this.time)
    for (const { deltas } of due) this.arrive(deltas)
  }

  arrive(deltas: Deltas): void {
    this.story.push(`${JSON.stringify(deltas)} arrives`)
    // Each arrival gets a time later than any pull before it, so the next pull can't miss its
    // rows.
    this.time++
    for (const [id, delta] of deltas) {
      this.primary.set(id, (this.primary.get(id) ?? 0) + delta)
      this.changedAt.set(id, this.time)
    }
  }

  delay(deltas: Deltas): void {
    this.#late.push({ at: this.time + this.pick([1, 5, 10, 20]), deltas })
  }

  pick<Item>(items: readonly Item[]): Item {
    const item = items[Math.floor(this.random() * items.length)]
    if (item === undefined) throw new Error('There is nothing to pick from.')
    return item
  }

  random(): number {
    this.#state = (this.#state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // The result is at least 0 and below 1, so the index in `pick` stays within the list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** A till's side of the sync, without disk and requests. */
class Device {
  stocks = new Map(FULL_SHELF)
  #agreement: Agreement = firstAgreement(new Map(FULL_SHELF))
  #readUntil = 0
  #backup = new Map(FULL_SHELF)

  constructor(
    readonly day: Day,
    readonly slot: string,
  ) {}

  get #deltas(): Deltas {
    // With a stock of 997 and a baseline of 1000, the delta to send is -3.
    const deltaOf = (id: string) => (this.stocks.get(id) ?? 0) - (this.#agreement.baseline.get(id) ?? 0)
    return GOODS.map((id): [string, number] => [id, deltaOf(id)]).filter(([, delta]) => delta !== 0)
  }

  copy(): Device {
    const copy = new Device(this.day, this.slot)
    const { baseline, masters, ...rest } = this.#agreement
    copy.stocks = new Map(this.stocks)
    // The baseline gets a map of its own, or both devices would write to one. It is left out of
    // `structuredClone`, which would strip the class and its methods. The tally's row id stays the
    // same, so the two share it at first.
    copy.#agreement = { ...structuredClone(rest), masters, baseline: new LayeredMap(new Map(baseline)) }
    copy.#readUntil = this.#readUntil
    return copy
  }

  move(id: string, qty: number): void {
    // Stock and shelf take the same quantity, and no sync touches the shelf. That makes it the
    // measure for all others.
    this.stocks.set(id, (this.stocks.get(id) ?? 0) + qty)
    this.day.shelf.set(id, (this.day.shelf.get(id) ?? 0) + qty)
  }

  /** From a file, or from the mirrors where the object store is gone. What was unsent isn't in them. */
  restore(): void {
    for (const _ of [1, 2, 3]) this.sync()
    this.stocks = this.#backup
    // The baseline equals the restored stock, so nothing looks unsent, and reading from 0 brings
    // every row again.
    this.#agreement = firstAgreement(new Map(this.#backup))
    this.#readUntil = 0
    this.day.story.push(`${this.slot} is restored`)
  }

  sync(line: Line = 'good'): void {
    this.#pull(line === 'list cut')
    this.#openTally()
    const deltas = this.#deltas
    if (deltas.length === 0) return
    packParcel(this.#agreement, new Map(deltas))
    if (this.#send(line)) this.#pull()
    if (this.day.random() < 0.1) this.#backup = new Map(this.stocks)
  }

  #openTally(): void {
    const { tally } = this.#agreement
    if (tally && !tally.isShared) return
    // The first tally is named by the slot alone, so a restored device finds its old row and takes
    // over the count. A shared one is replaced under a new name: with two tallies there, K1 gets
    // `0-TALLY-K1-2`.
    const rowId = `0-TALLY-${this.slot}${tally ? `-${this.day.tallies}` : ''}`
    const count = this.day.primary.get(rowId) ?? 0
    this.day.primary.set(rowId, count)
    this.#agreement.tally = { rowId, count }
  }

  #pull(truncated = false): void {
    const { primary, changedAt, time } = this.day
    const ids = [...primary.keys()].filter((id) => (changedAt.get(id) ?? 0) >= this.#readUntil).sort()
    // The tallies come first.
    const read = truncated ? ids.slice(0, ids.filter((id) => !GOODS.includes(id)).length + 1) : ids
    this.#take(read, { truncated })
    // A cut list leaves the mark where it was, so the next pull reads the rest too.
    if (!truncated) this.#readUntil = time
  }

  #send(line: Line): boolean {
    const { parcel, tally } = this.#agreement
    if (!parcel || !tally) throw new Error('There is nothing to send.')
    // The mark travels in one request with the goods, so the tally changes exactly when they do.
    const deltas: Deltas = [...parcel.deltas, [tally.rowId, parcel.mark]]
    this.day.story.push(`${this.slot} sends ${JSON.stringify(deltas)}: ${line}`)
    this.day.sent++
    if (line === 'late' || line === 'doubled') this.day.delay(deltas)
    if (line === 'late' || line === 'request lost') return false
    this.day.pass()
    this.day.arrive(deltas)
    // The primary has the parcel, but the device can learn this only from a later pull.
    if (line === 'answer lost') return false
    this.#take(
      deltas.map(([id]) => id),
      { isAnswer: true },
    )
    return true
  }

  #take(ids: readonly string[], how: { isAnswer?: boolean; truncated?: boolean }): void {
    const heard = ids.map((id) => ({ id, stock: this.day.primary.get(id) }))
    const { rows, credit } = newsOfOthers(this.#agreement, heard, how)
    const { baseline } = this.#agreement
    for (const { id, stock } of rows) {
      // Rows of tallies are no goods and get neither a stock nor a baseline.
      if (typeof id !== 'string' || !GOODS.includes(id)) continue
      const agreed = baseline.get(id) ?? 0
      const cloud = stockHeard(Number(stock), agreed)
      this.stocks.set(id, stockAfterPull(this.stocks.get(id) ?? 0, agreed, cloud))
      baseline.set(id, cloud)
    }
    // Comes last, when the baselines already hold what was heard.
    credit(this.#agreement)
  }
}
