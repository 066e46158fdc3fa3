/*
 * Pins the rules for what lies on a shelf after a count, first with tables of single cases and
 * then with thousands of simulated days. `Day` keeps the truth about one article, while each
 * `Till` keeps its own books and exchanges parcels with `primary` by the imported stock rules. A
 * till's reconciliation is a generator that `advance` moves on one wait at a time, so requests of
 * several tills interleave. What happens on a day is drawn from its seed, so a day that fails can
 * be run again.
 */
import { expect, test } from 'vitest'
import {
  computeStockOpnameFinancialImpact,
  normalizeStockMutationRecord,
  type StockMutationRecord,
} from '../../domain/index.js'
import { heardAgain, movementsSinceCount, openArticles } from './open_articles.js'
import {
  BY_LAST_COUNT,
  correctionOfCount,
  enteredAfterReset,
  heldByCount,
  IN_LAST_COUNT,
  isAwaitingReplacement,
  isCount,
  lastCount,
  shelfStock,
} from './shelf_stock.js'
import { stockHeard, takeStock } from './stock_rules.js'

const start = Date.now()
const at = (minute: number) => new Date(start + minute * 60_000).toISOString()

let ids = 0
/**
 * `more` is spread last, so it may replace the running id, or give a `timestamp` that differs from
 * the minute of entry.
 */
function movement(type: string, qty: number, minute: number, more: Partial<StockMutationRecord> = {}) {
  ids++
  return normalizeStockMutationRecord({ id: `M${ids}`, productId: 'P', type, qty, createdAt: at(minute), ...more })
}
const voidOf = (qty: number, minute: number) => movement('ADJUST', -qty, minute, { note: 'Pembatalan LPB 1 (' })

// The 38 are typed at minute 2, so a sale at minute 1 is already in them. Sales since can empty
// the shelf but no more: 38 − 40 stops at 0, and the 12 delivered then make 12. A void may take it
// lower: 38 + 9 − 40 − 9 = −2.
test.each<[string, shelf: number, ...StockMutationRecord[]]>([
  ['what had been sold before', 38, movement('OUT_SALE', -6, 1)],
  ['a sale and a delivery since', 46, movement('OUT_SALE', -4, 3), movement('IN_SUPPLIER', 12, 4)],
  ['a correction of the books', 38, movement('ADJUST', 5, 3), movement('SO_MINUS', -2, 3)],
  ['a delivery by mistake, and its void', 38, movement('IN_SUPPLIER', 24, 3), voidOf(24, 3)],
  ['the void of an older delivery', 38, voidOf(24, 1)],
  ['more sold than was counted, and a delivery', 12, movement('OUT_SALE', -40, 3), movement('IN_SUPPLIER', 12, 4)],
  ['more broken than was counted, and a delivery', 12, movement('OUT_DAMAGE', -40, 3), movement('IN_SUPPLIER', 12, 4)],
  ['more sold than is left by a void', -2, movement('IN_SUPPLIER', 9, 3), movement('OUT_SALE', -40, 4), voidOf(9, 3)],
])('38 were counted: %s leaves %i', (_, shelf, ...movements) => {
  expect(shelfStock(38, at(2), movements)).toBe(shelf)
})

const reset = movement('ADJUST', -10, 3, { note: 'Koreksi stok manual: reset stok' })
/**
 * The goods came at minute 1, whenever they are entered. `lpbId` holds a time here because the
 * test passes a function that takes the id itself for the time.
 */
const cameBefore = (entered: number) => movement('IN_SUPPLIER', 24, entered, { timestamp: at(1), lpbId: at(entered) })
const takenBack = movement('ADJUST', -24, 5, { timestamp: at(1), lpbId: at(4) })

// The reset is at minute 3, so a delivery entered at 4 comes in whole and one entered at 2
// doesn't, nor does one with a count between the reset and its entry. In the last row the id
// claims minute 60, but `createdAt` still says 2.
test.each<[string, wholly: boolean, StockMutationRecord, own: StockMutationRecord[], theirs: StockMutationRecord[]]>([
  ['behind a reset here', true, cameBefore(4), [reset], []],
  ['behind a reset at another till', true, cameBefore(4), [], [reset]],
  ['before the reset', false, cameBefore(2), [reset], []],
  ['behind a reset and a count', false, cameBefore(5), [reset], [movement('SO_PLUS', 24, 4)]],
  ['behind a count of 0', false, cameBefore(4), [movement('SO_MINUS', -10, 3)], []],
  ['behind a reset, and voided then,', true, takenBack, [reset], []],
  ['by a clock that is ahead, before the reset', false, { ...cameBefore(2), lpbId: at(60) }, [reset], []],
])('a delivery entered anew %s comes in whole: %s', (_, wholly, delivery, own, theirs) => {
  const entered = enteredAfterReset({ own: [...own, delivery], theirs }, (lpbId) => lpbId)
  expect(entered).toEqual(wholly ? [delivery] : [])
})

test('what two tills have sold too much of is no less for a void of long ago', () => {
  // The count is six days old and the voided delivery five, while both sales are recent. 10 − 8 −
  // 8 would be −6, but a void from before the sales doesn't lift the floor of 0.
  const [day, sale] = [-24 * 60, movement('OUT_SALE', -8, 1)]
  expect(shelfStock(10, at(6 * day), [movement('IN_SUPPLIER', 24, 5 * day), voidOf(24, 5 * day), sale, sale])).toBe(0)
})

test('a count stays open until a till that has just signed in is heard out too', () => {
  const heardAt = new Map<string, string[]>()
  const open = [3, 4, 5, 6].map((minute) => {
    const news = new Map([['K2', at(minute)]])
    // `news` is held against what `heardAt` knew before, so `heardAgain` has to come after this
    // call.
    const { size } = openArticles([movement('SO_PLUS', 1, 2)], { heardAt, comparedUntil: at(2) }, news)
    heardAt.set('K2', heardAgain(at(minute), heardAt.get('K2')))
    return size
  })
  expect(open).toEqual([1, 1, 1, 0])
})

/**
 * Each row of the table runs this many seeds, and the tolerance grows along: 3,000 / 500 lets 6
 * days be misjudged.
 */
const DAYS = 3_000
/** Tills without a line that have sold more than there was may each find some of it. */
const MOST_MISJUDGED = DAYS / 500

test.each([
  ['one till that never counts', 1, ''],
  ['two tills', 2, 'SO_PLUS'],
  ['two tills, by "Stok baru"', 2, 'ADJUST'],
  ['three tills', 3, 'SO_PLUS'],
])('after a bad day with few of an article, all have what lies on the shelf: %s', (_, tills, type) => {
  const wrongDays: string[] = []
  const misjudgedDays: string[] = []
  for (let seed = 1; seed <= DAYS; seed++) {
    const day = new Day(seed, tills, type)
    day.pass()
    const { stock, found } = day.expected
    const stocks = [day.primary.stock, ...day.tills.map((till) => till.stock)]
    const { netPcs } = computeStockOpnameFinancialImpact([...day.primary.movements.values()])
    const story = `seed ${seed}: ${stocks} for ${stock}, and ${netPcs} found for ${found}\n${day.story.join('\n')}`
    // Equal stocks aren't enough: each must also be what the events add up to. A day that fails
    // here isn't judged by its findings too.
    if (stocks.some((each) => each !== stock)) wrongDays.push(story)
    else if (netPcs !== found) misjudgedDays.push(story)
  }
  expect(wrongDays).toEqual([])
  expect(misjudgedDays.length, misjudgedDays[0]).toBeLessThanOrEqual(MOST_MISJUDGED)
})

type Event = { minute: number } & ({ counted: number } | { moved: number })

/** What really happens to one article, beside what the tills and the primary make of it. */
class Day {
  readonly story: string[] = []
  readonly tills: Till[]
  /**
   * Rows are kept by id, so one that is sent twice replaces itself, whereas `stock` adds every
   * delta that arrives.
   */
  readonly primary = { stock: 0, movements: new Map<string, StockMutationRecord>(), heard: new Map<string, Heard>() }
  readonly events: Event[] = []
  /** Voided deliveries that wait to be entered anew, at whichever till knows of the void. */
  readonly voided: Mistake[] = []
  minute = 0
  onShelf: number
  #state: number

  constructor(
    seed: number,
    tills: number,
    readonly countType: string,
  ) {
    this.#state = seed
    this.onShelf = this.from(3, 30)
    this.primary.stock = this.onShelf
    this.tills = Array.from({ length: tills }, (_, index) => new Till(this, `K${index + 1}`, this.onShelf))
    for (const { name } of this.tills) this.primary.heard.set(name, { parcels: 0, at: at(0) })
  }

  /** The stock that is due, and what the counts have found, less what they have missed. */
  get expected(): { stock: number; found: number } {
    // The first event is the opening stock, so it is no finding. Theft leaves no event and shows
    // only at the next count: 20 at first, 3 sold, then 16 counted gives a stock of 16 and −1
    // found.
    let [stock, found] = [0, 0]
    for (const event of this.events.toSorted((a, b) => a.minute - b.minute)) {
      const before = stock
      stock = 'counted' in event ? event.counted : stock + event.moved
      if ('counted' in event && event !== this.events[0]) found += stock - before
    }
    return { stock, found: this.countType === 'ADJUST' ? 0 : found }
  }

  pass(): void {
    const [first] = this.tills
    this.events.push({ minute: 0, counted: this.onShelf })
    // The first call types the figure, and the second saves it.
    first?.count()
    first?.count()
    this.#rest()
    for (let step = this.from(5, 25); step > 0; step--) this.#step()
    for (const till of this.tills) till.end()
    // These rounds spread the voids made in `end`, because a till can enter goods anew only once
    // it knows of their void.
    for (let round = 0; round < 2; round++) this.#rest()
    for (const till of this.tills) for (let left = this.voided.length; left > 0; left--) till.undo()
    for (let round = 0; round < 6; round++) this.#rest()
  }

  #step(): void {
    const till = this.pick(this.tills)
    // A name that is listed more often is drawn more often: with the four added below there are
    // 15, so a sale comes up 4 times in 15.
    const actions = [
      'sell',
      'sell',
      'sell',
      'sell',
      'receive',
      'mistake',
      'undo',
      'count',
      'count',
      'sync',
      'sync',
    ] as const
    const action = this.pick([...actions, 'lose', 'lose', 'toggleLine', 'steal'] as const)
    this.minute++
    if (action === 'steal') this.onShelf -= this.countType && this.onShelf > 0 ? 1 : 0
    else till[action]()
    this.tell(`${till.name} ${action}`)
    // Requests of all tills are on their way at the same time.
    for (let moves = this.from(0, 12); moves > 0; moves--) this.pick(this.tills).advance()
  }

  #rest(): void {
    this.minute += 30
    for (const till of this.tills) {
      till.sync()
      till.finish()
    }
  }

  tell(what: string): void {
    const stocks = this.tills.map(({ name, stock }) => `${name} ${stock}`)
    this.story.push(
      `${this.minute} ${what}: ${this.onShelf} on the shelf, ${this.primary.stock} there, ${stocks.join(', ')}`,
    )
  }

  /** Whole numbers, both included. */
  from(least: number, most: number): number {
    // `Math.imul` and `>>> 0` keep the state a whole number from 0 to 2³² − 1, so the quotient
    // below stays under 1 and `most` is never exceeded. Half of the range gives 3 for `from(1,
    // 4)`.
    this.#state = (Math.imul(this.#state, 1_664_525) + 1_013_904_223) >>> 0
    return least + Math.floor((this.#state / 2 ** 32) * (most - least + 1))
  }

  pick<Item>(items: readonly Item[]): Item {
    const item = items[this.from(0, items.length - 1)]
    if (item === undefined) throw new Error('There is nothing to pick from.')
    return item
  }
}

interface Heard {
  parcels: number
  at: string
}

interface Mistake {
  delivery: StockMutationRecord
  came: number
  /** Its void. */
  takenBack?: StockMutationRecord
}

/**
 * Stands for a lost request or answer. `#reconcile` swallows this error alone, so a real failure
 * still breaks the test.
 */
class Cut extends Error {}

/** Its stock and baseline move as in a reconciliation. */
class Till {
  /**
   * The stock last agreed on with the primary. What `stock` has beyond it is still to be sent.
   */
  baseline: number
  heardAt = new Map<string, string[]>()
  comparedUntil = ''
  /**
   * `createdAt` of the newest movement when the last parcel was packed; `#send` tells the rows up
   * to here.
   */
  #packedUntil = ''
  #mutations: StockMutationRecord[] = []
  #parcel: { delta: number; isOpen: boolean } | undefined
  /**
   * How many of its own parcels this till knows to have arrived.
   */
  #parcels = 0
  #theirs: readonly StockMutationRecord[] = []
  #typed: { figure: number; minute: number } | undefined
  #mistakes: Mistake[] = []
  #isOnline = true
  #soldBelow = 0
  #fault: 'request' | 'answer' | undefined
  #run: Generator<undefined, void> | undefined
  #isAskedAgain = false

  constructor(
    readonly day: Day,
    readonly name: string,
    public stock: number,
  ) {
    this.baseline = stock
  }

  sell(): void {
    const qty = this.day.from(1, 4)
    if (this.stock < qty || this.day.onShelf < qty) return
    this.#move('OUT_SALE', -qty, -qty)
    if (this.day.from(0, 4) > 0) this.sync()
  }

  receive(): void {
    const qty = this.day.from(1, 12)
    this.#move('IN_SUPPLIER', qty, qty)
    this.sync()
  }

  /** A delivery that never came, or less of it. */
  mistake(): void {
    // The books get 1 to 12 more than came: with 4 come and 9 entered, the shelf is 5 short of the
    // books until the void and the new entry.
    const came = this.day.pick([0, this.day.from(1, 12)])
    this.#mistakes.push({ delivery: this.#move('IN_SUPPLIER', came + this.day.from(1, 12), came), came })
    this.sync()
  }

  /** Enters what has come of a voided delivery, else voids one. */
  undo(): void {
    const { day } = this
    const voided = day.voided.find(({ takenBack }) => this.#knows(takenBack))
    const mistake = voided ?? this.#mistakes.pop()
    if (!mistake) return
    const { delivery, came } = mistake
    // The void and the new entry both take over the delivery's `timestamp`, while `createdAt`
    // tells when they were entered. Neither is an event of the day, since nothing moves on the
    // shelf.
    const { timestamp } = delivery
    day.minute++
    if (voided) day.voided.splice(day.voided.indexOf(voided), 1)
    else day.voided.push(mistake)
    const entered = voided
      ? this.#enter('IN_SUPPLIER', came, { timestamp })
      : this.#enter('ADJUST', -delivery.qty, { timestamp, note: 'Pembatalan LPB 1 (' })
    // Set by the void only: when the goods are entered anew it is already there and stays.
    mistake.takenBack ??= entered
    this.#hold(heldByCount({ own: this.#own, theirs: [] }, [entered]))
    this.sync()
  }

  /** Types the figure, and the next time saves it. */
  count(): void {
    const { day } = this
    if (!day.countType || (!this.#typed && day.onShelf < 0)) return
    day.minute++
    if (!this.#typed) {
      this.#typed = { figure: day.onShelf, minute: day.minute }
      day.events.push({ minute: day.minute, counted: day.onShelf })
      return this.sync()
    }
    const { figure, minute } = this.#typed
    this.#typed = undefined
    // The figure is first brought up to date. With 20 typed, 3 sold since and a stock of 19, the
    // shelf holds 17 and the count enters −2. A difference of 0 is entered too, as the count
    // itself matters to later rules.
    const qty = shelfStock(figure, at(minute), [...this.#own, ...this.#theirs]) - this.stock
    const isByForm = day.countType === 'ADJUST'
    const type = isByForm ? 'ADJUST' : qty < 0 ? 'SO_MINUS' : 'SO_PLUS'
    const note = isByForm ? 'Koreksi Stok Manual' : ''
    this.#enter(type, qty, { timestamp: at(minute), note, soData: { counted: figure } })
    this.sync()
  }

  toggleLine(): void {
    this.#isOnline = !this.#isOnline
    if (this.#isOnline) this.sync()
  }

  lose(): void {
    this.#fault = this.day.pick(['request', 'answer'])
    this.sync()
  }

  end(): void {
    this.#isOnline = true
    this.#fault = undefined
    if (this.#typed) this.count()
    while (this.#mistakes.length > 0) this.undo()
  }

  sync(): void {
    if (this.#run) this.#isAskedAgain = true
    else if (this.#isOnline) this.#run = this.#reconcile()
  }

  advance(): void {
    if (!this.#run?.next().done) return
    this.#run = undefined
    // `#run` is cleared first, or `sync` would only note the wish again instead of starting a new
    // run.
    if (this.#isAskedAgain) this.sync()
    this.#isAskedAgain = false
  }

  finish(): void {
    while (this.#run) this.advance()
  }

  get #own(): StockMutationRecord[] {
    return movementsSinceCount(this.#mutations, ['P']).get('P') ?? []
  }

  #move(type: string, qty: number, moved: number): StockMutationRecord {
    this.day.minute++
    this.day.onShelf += moved
    this.day.events.push({ minute: this.day.minute, moved })
    return this.#enter(type, qty)
  }

  #enter(type: string, qty: number, more: Partial<StockMutationRecord> = {}): StockMutationRecord {
    const entered = movement(type, qty, this.day.minute, more)
    this.stock += qty
    // Newest first: `#reconcile` takes the first as the latest, and `#pull` reads everything
    // behind an index as older.
    this.#mutations.unshift(entered)
    return entered
  }

  #knows(movement: StockMutationRecord | undefined): boolean {
    return movement !== undefined && (this.#mutations.includes(movement) || this.day.primary.movements.has(movement.id))
  }

  #hold(held: ReturnType<typeof heldByCount>): void {
    for (const { type, qty, of } of held) {
      // The id is derived from the movement that is held, so holding it a second time changes
      // nothing.
      const id = `${of.id}-HELD`
      if (qty === 0 || this.#mutations.some((each) => each.id === id)) continue
      this.#enter(type, qty, { id, timestamp: of.timestamp, note: IN_LAST_COUNT })
    }
  }

  *#request<Answer>(serve: () => Answer): Generator<undefined, Answer> {
    // A fault that is armed strikes a request with a chance of one in three and is then used up,
    // so it may hit any stage of a run.
    const fault = this.day.from(0, 2) === 0 ? this.#fault : undefined
    if (fault) this.#fault = undefined
    for (let wait = this.day.from(0, 3); wait > 0; wait--) yield
    if (!this.#isOnline || fault === 'request') throw new Cut()
    this.day.minute++
    const answer = serve()
    for (let wait = this.day.from(0, 3); wait > 0; wait--) yield
    // By now the primary has served the request, but the till can't know. Only the number of
    // parcels in the next pull tells.
    if (!this.#isOnline || fault === 'answer') throw new Cut()
    return answer
  }

  *#reconcile(): Generator<undefined, void> {
    try {
      yield* this.#pull()
      if (this.#parcel?.isOpen) yield* this.#send(this.#parcel)
      // The next pull has to deal with what fell below before a new parcel is packed.
      if (this.#soldBelow > 0) return
      const [last] = this.#mutations
      // Equal stocks alone don't mean that there is nothing to tell: a sale of 3 and a delivery of
      // 3 cancel out, and a count may have found no difference.
      if (this.stock === this.baseline && (last?.createdAt ?? '') <= this.#packedUntil) return
      this.#packedUntil = last?.createdAt ?? ''
      // The delta is fixed here. What is entered while it travels stays in `stock` less `baseline`
      // for a later parcel.
      this.#parcel = { delta: this.stock - this.baseline, isOpen: true }
      yield* this.#send(this.#parcel)
      yield* this.#pull()
    } catch (error) {
      if (!(error instanceof Cut)) throw error
    }
  }

  *#pull(): Generator<undefined, void> {
    const { primary } = this.day
    // The copy keeps the answer as it was when served, though other tills change the primary while
    // it is on its way.
    const { stock, heard } = yield* this.#request(() => structuredClone({ stock: primary.stock, heard: primary.heard }))
    const parcels = heard.get(this.name)?.parcels ?? 0
    // Nonzero when a parcel arrived but its answer was lost. With a baseline of 20 and 3 sold, the
    // primary says 17 and `arrived` is −3: 17 + 3 equals the baseline, so nothing is taken for
    // news, and the baseline then becomes 17.
    const arrived = (this.#parcel?.delta ?? 0) * (parcels - this.#parcels)
    const others = [...heard]
      .filter(([name]) => name !== this.name)
      .map(([name, { at }]): [string, string] => [name, at])
    const news = new Map(others.filter(([name, at]) => at > (this.heardAt.get(name)?.[0] ?? '')))
    const isBelow = this.#soldBelow > 0
    const isVoided = (isBelow || this.stock < 0) && this.#own.some(isAwaitingReplacement)
    const open =
      openArticles(this.#mutations, this, news).get('P') ?? (isBelow && !isVoided ? { isCounted: true } : undefined)
    // The newest movement that is synced along with all older ones. It is read before listening
    // but stored only at the end, since `#settle` still needs the previous value.
    const comparedUntil =
      this.#mutations.find((_, index, all) => all.slice(index).every(({ synced }) => synced))?.createdAt ?? ''
    // This is the last wait. The stock, the baseline and what was heard change only after it, so a
    // cut leaves them for the next pull to work out again.
    const theirs = yield* this.#listen(open, others)
    if (isVoided || (isBelow && lastCount([...this.#own, ...theirs]))) this.baseline += this.#soldBelow
    this.#soldBelow = 0
    const isCounted = this.#settle(stock - arrived, open, theirs) || isVoided

    const agreed = this.baseline
    if (isCounted) {
      // Own movements that aren't sent yet survive: stock 12, baseline 10 and 8 at the primary
      // give a stock of 10 and a baseline of 8.
      this.stock += stock - arrived - agreed
      this.baseline = stock - arrived
    } else if (stock - arrived !== agreed) this.#take(stockHeard(stock - arrived, agreed))
    if (this.#parcel && parcels > this.#parcels) this.#parcel.isOpen = false
    this.baseline += arrived
    this.#parcels = parcels
    for (const [name, at] of news) this.heardAt.set(name, heardAgain(at, this.heardAt.get(name)))
    this.comparedUntil = comparedUntil
  }

  *#listen(open: unknown, others: [string, string][]): Generator<undefined, readonly StockMutationRecord[]> {
    if (!open && !this.#typed) return []
    const told = yield* this.#request(() => [...this.day.primary.movements.values()])
    // A till sends its rows before its delta, so a row may be there while the stock lacks it.
    // Movements later than the last delta heard from any other till are left out, but counts are
    // let through.
    const until =
      others
        .map(([, at]) => at)
        .sort()
        .at(-1) ?? ''
    const own = new Set(this.#mutations.map(({ id }) => id))
    // A row doesn't tell when its movement was entered.
    this.#theirs = told
      .filter((each) => !own.has(each.id) && (isCount(each) || each.timestamp <= until))
      .map((each) => ({ ...each, createdAt: each.timestamp }))
    return this.#theirs
  }

  #settle(stock: number, open: { isCounted: boolean } | undefined, theirs: readonly StockMutationRecord[]): boolean {
    if (!open) return false
    const movements = { own: this.#own, theirs }
    // The correction is worked out for the stock that this till would have with the primary's news
    // taken in. Even one of 0 returns true, so the caller takes the primary's figure as it stands.
    const correction = open.isCounted && correctionOfCount(movements, this.stock + stock - this.baseline)
    if (correction) {
      const { type, qty, of } = correction
      if (qty !== 0) this.#enter(type, qty, { timestamp: of.timestamp, note: BY_LAST_COUNT })
      return true
    }
    // Only entries made since the last comparison can be new to the count, and those that `#hold`
    // made itself are left out.
    const entered = this.#own.filter(({ createdAt, note }) => createdAt > this.comparedUntil && note !== IN_LAST_COUNT)
    this.#hold(heldByCount(movements, entered))
    return false
  }

  *#send(parcel: { delta: number; isOpen: boolean }): Generator<undefined, void> {
    const { primary } = this.day
    const told = this.#mutations.filter(({ createdAt }) => createdAt <= this.#packedUntil)
    yield* this.#request(() => {
      for (const each of told) primary.movements.set(each.id, each)
    })
    for (const each of told) each.synced = true
    const { stock, parcels } = yield* this.#request(() => {
      // Sending again after a lost answer would add the delta twice. The pull at the start of each
      // run prevents it by closing a parcel that the primary has already numbered.
      primary.stock += parcel.delta
      const parcels = (primary.heard.get(this.name)?.parcels ?? 0) + 1
      primary.heard.set(this.name, { parcels, at: at(this.day.minute) })
      return { stock: primary.stock, parcels }
    })
    const arrived = parcel.delta * (parcels - this.#parcels)
    // Its own delta is taken out of the primary's answer first, so that only what others have
    // moved is compared with the baseline.
    const cloud = stockHeard(stock - arrived, this.baseline)
    this.#soldBelow = this.#take(cloud, arrived)
    this.baseline += arrived
    this.#parcels = parcels
    parcel.isOpen = false
  }

  #take(cloud: number, sent = 0): number {
    const { stock, agreed, below } = takeStock(this.stock, this.baseline, cloud, sent)
    this.stock = stock
    this.baseline = agreed
    return below
  }
}
