/*
 * Runs the queue on fake timers, to see which of the waiting writes are made and in what order.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { cancelLateWrite, writeLate } from './late_writes.js'

test('late writes go one at a time, each name once, and not at all when cancelled', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const written: string[] = []
  writeLate('products', () => written.push('older products'))
  writeLate('products', () => written.push('products'))
  writeLate('members', () => written.push('members'))
  writeLate('sales', () => written.push('sales'))
  cancelLateWrite('members')

  // One timer makes one write; 'sales' waits for the timer set after it.
  vi.advanceTimersToNextTimer()
  expect(written).toEqual(['products'])
  vi.runAllTimers()
  expect(written).toEqual(['products', 'sales'])
})
