/*
 * Checks that queued work runs in order and that a failure reaches only its own caller.
 */
import { expect, test } from 'vitest'
import { Turns } from './turns.js'

test('a turn waits for the one before it, also when that one fails', async () => {
  const turns = new Turns()
  const steps: string[] = []
  const first = turns.take(async () => {
    // The timer holds the first turn open; work that didn't wait would record `second` first.
    await new Promise((resolve) => setTimeout(resolve))
    steps.push('first')
    throw new Error('refused')
  })
  const second = turns.take(async () => steps.push('second'))

  await expect(first).rejects.toThrow('refused')
  await second
  expect(steps).toEqual(['first', 'second'])
})
