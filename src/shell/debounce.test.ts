import { expect, onTestFinished, test, vi } from 'vitest'
import { debounce } from './debounce.js'

test('only the last call of a burst runs, and a cancelled one never', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const searched: string[] = []
  const search = debounce((text: string) => searched.push(text), 180)
  for (const text of ['k', 'ko', 'kopi']) {
    search(text)
    vi.advanceTimersByTime(179)
  }
  vi.advanceTimersByTime(1)
  search('teh')
  search.cancel()
  vi.runAllTimers()
  expect(searched).toEqual(['kopi'])
})
