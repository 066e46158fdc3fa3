/*
 * Checks that `ListBaseline` finds exactly what a list has changed since it was last looked at.
 * The table makes a list of one sale known, changes it and compares the changed and removed keys.
 * The other tests cover a failed write and sent movements, which are held without a copy.
 */
import { describe, expect, it } from 'vitest'
import { ListBaseline } from './list_baseline.js'

interface Sale {
  id: string
  total: number
  note?: string
  lines: { qty: number }[]
}

/**
 * Each call makes a new `lines` array, so equal sales share no object and only their content can
 * match.
 */
const sale = (id: string, changes: Partial<Sale> = {}): Sale => ({ id, total: 5000, lines: [{ qty: 1 }], ...changes })

describe('takeChanges', () => {
  it.each<[string, Sale, (list: Sale[]) => unknown, string[], string[]]>([
    ['nothing', sale('A'), () => undefined, [], []],
    [
      'a field changed in place',
      sale('A'),
      (list) =>
        list.forEach((item) => {
          item.total = 1
        }),
      ['A'],
      [],
    ],
    [
      'a field removed',
      sale('A', { note: 'x' }),
      (list) =>
        list.forEach((item) => {
          delete item.note
        }),
      ['A'],
      [],
    ],
    ['lines replaced by equal ones', sale('A'), (list) => list.splice(0, 1, sale('A')), [], []],
    ['lines replaced by other ones', sale('A'), (list) => list.splice(0, 1, sale('A', { lines: [] })), ['A'], []],
    ['a sale added', sale('A'), (list) => list.push(sale('B')), ['B'], []],
    ['a sale removed', sale('A'), (list) => list.pop(), [], ['A']],
    ['a sale without id added', sale('A'), (list) => list.push(sale(' ')), [], []],
  ])('finds %s', (_, before, change, changed, removed) => {
    const baseline = new ListBaseline('transactions')
    const list = [before]
    // The first call makes the sale known; its own result, the whole list, isn't of interest.
    baseline.takeChanges(list)
    change(list)

    // Has to come before `takeRemoved`, which takes for removed whatever the latest `takeChanges`
    // didn't meet.
    expect([...baseline.takeChanges(list).keys()]).toEqual(changed)
    expect(baseline.takeRemoved()).toEqual(removed)
    // A second look finds nothing, since changes and removals count as known once they are taken.
    expect([baseline.takeChanges(list).size, baseline.takeRemoved()]).toEqual([0, []])
  })

  it('repeats what a failed write left open', () => {
    const baseline = new ListBaseline('transactions')
    baseline.takeChanges([sale('A'), sale('B')])
    // Both keys stay known but lose their copies. So A is written again though its content is the
    // same, and B, no longer listed, is removed again.
    baseline.doubt(['A', 'B'])
    const changed = baseline.takeChanges([sale('A')])
    expect([[...changed.keys()], baseline.takeRemoved()]).toEqual([['A'], ['B']])
  })
})

it('notices a sent movement that is replaced or made unsent, without a copy of it', () => {
  const movements = ['A', 'B', 'C'].map((id) => ({ id, qty: 1, synced: true }))
  const baseline = new ListBaseline('mutations', movements)
  expect(baseline.copyOf('A')).toBeUndefined()
  // B is changed in the very object that the baseline holds, so comparing content shows nothing;
  // only its lost `synced` gives it away. C is a new object with another `qty`, but still sent, so
  // it isn't among the unsent.
  Object.assign(movements[1] ?? {}, { synced: false })
  movements[2] = { id: 'C', qty: 2, synced: true }
  expect([[...baseline.takeChanges(movements).keys()], [...baseline.unsent]]).toEqual([['B', 'C'], ['B']])
})
