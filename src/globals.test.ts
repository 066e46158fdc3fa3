/*
 * Checks the registry of global entry points: one publication per name and layer, the page's
 * precedence, live getters and missing names. Each test loads the module anew, since it remembers
 * what was published.
 */
import { afterEach, expect, test, vi } from 'vitest'

/**
 * Merged into the real interface, so that publish, lookup and callGlobal accept these names with
 * their types.
 */
declare module './globals.js' {
  interface GlobalKeys {
    greetForTest: (name: string) => string
    countForTest: number
  }
}

/**
 * Without the reset the import would answer the cached module, where countForTest is already taken
 * by an earlier test.
 */
async function freshSwitchboard() {
  vi.resetModules()
  return import('./globals.js')
}

// A new module doesn't clear globalThis. The names can be deleted because publish defines them as
// configurable.
afterEach(() => {
  Reflect.deleteProperty(globalThis, 'greetForTest')
  Reflect.deleteProperty(globalThis, 'countForTest')
})

test('a name is published once in a layer', async () => {
  const { publish } = await freshSwitchboard()
  publish('engine', { countForTest: 1 })
  expect(() => publish('engine', { countForTest: 2 })).toThrow('"countForTest" is already published')
})

test.each([
  ['engine', 'page'],
  ['page', 'engine'],
] as const)('the page lies over the engine when the %s comes first', async (...order) => {
  const { callGlobal, publish } = await freshSwitchboard()
  for (const layer of order) publish(layer, { greetForTest: (name) => `${layer} greets ${name}` })
  expect(callGlobal('greetForTest', 'Sari')).toBe('page greets Sari')
})

test('a getter stays live', async () => {
  const { lookup, publish } = await freshSwitchboard()
  let count = 1
  publish('page', {
    get countForTest() {
      return count
    },
  })
  count = 2
  expect(lookup('countForTest')).toBe(2)
})

test('a missing name is skipped', async () => {
  const { callGlobal } = await freshSwitchboard()
  expect(callGlobal('greetForTest', 'Sari')).toBeUndefined()
})
