/*
 * Checks that stock work queued together runs in turn, each piece starting from the number the
 * last one left.
 */
import { expect, it } from 'vitest'
import { takeStockTurn } from './stock_turn.js'

it('runs one piece of work after another, also after one that failed', async () => {
  let stock = 10
  const change = (delta: number) =>
    takeStockTurn(async () => {
      const before = stock
      await new Promise((resolve) => setTimeout(resolve))
      if (delta > 0) throw new Error('Disk penuh')
      stock = before + delta
      return stock
    })
  const results = await Promise.allSettled([change(-2), change(5), change(-3)])
  // 10 - 2 = 8, the failure changes nothing, and 8 - 3 = 5; overlapping work would end at 7.
  expect(results).toMatchObject([{ value: 8 }, { reason: new Error('Disk penuh') }, { value: 5 }])
})
