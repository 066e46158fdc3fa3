/*
 * Checks with a small counter that a store reaches its subscribers despite a failing one, and that
 * leaving ends the calls.
 */
import { expect, it, vi } from 'vitest'
import { ObservableStore } from './observable.js'

class Counter extends ObservableStore<number> {
  #count = 0

  getState(): number {
    return this.#count
  }

  increase(): void {
    this.#count++
    this.notify()
  }
}

it('tells every subscriber, also after one that fails, until it leaves', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const counter = new Counter('Counter')
  const failure = new Error('Layar rusak')
  const heard: number[] = []
  // Subscribed first, and a Set runs in insertion order, so the second listener is reached after
  // the failure.
  counter.subscribe(() => {
    throw failure
  })
  const leave = counter.subscribe((count) => heard.push(count))
  counter.increase()
  leave()
  counter.increase()
  expect(heard).toEqual([1])
  expect(log).toHaveBeenCalledWith('[Counter] Listener error:', failure)
})
