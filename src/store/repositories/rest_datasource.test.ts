/*
 * Checks what the datasource asks of its client and how it turns the client's results into plain
 * answers, with a stub in place of the backend.
 */
import { expect, it, vi } from 'vitest'
import { SupabaseDatasource } from './rest_datasource.js'

/**
 * The three methods share one answer, so a test sets the result once and then looks at the call it
 * is about.
 */
function datasource(answer: { data: unknown; error?: unknown }) {
  const client = {
    select: vi.fn(async () => answer),
    upsert: vi.fn(async () => answer),
    rpc: vi.fn(async () => answer),
  }
  return { client, source: new SupabaseDatasource(client) }
}

it('asks for the rows of one store', async () => {
  const { client, source } = datasource({ data: [{ id: 'TRX-1' }] })
  expect(await source.fetchTransactions('TOKO1')).toEqual([{ id: 'TRX-1' }])
  expect(client.select).toHaveBeenCalledExactlyOnceWith('transactions', {
    order: 'created_at.desc',
    limit: 100,
    filters: { store_id: 'eq.TOKO1' },
  })
})

it('sends a change of stock as a difference', async () => {
  const { client, source } = datasource({ data: null })
  // The data is null and the answer is still true, since a result fails by its error and not by a
  // lack of data.
  expect(await source.applyStockDelta('TOKO1', 'P1', -5)).toBe(true)
  expect(client.rpc).toHaveBeenCalledExactlyOnceWith('apply_stock_delta', {
    p_store_id: 'TOKO1',
    p_deltas: [{ id: 'P1', delta: -5 }],
  })
})

it.each([
  ['an error of the backend', datasource({ data: null, error: new Error('503') }).source],
  ['no backend', new SupabaseDatasource()],
])('answers nothing after %s', async (_, source) => {
  expect(await source.fetchProducts('TOKO1')).toEqual([])
  expect(await source.pushLpbRecord({ id: 'INV-1' })).toBe(false)
})
