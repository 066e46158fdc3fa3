/*
 * Checks the synchronous SHA-256 against fixed digests, then the PIN comparison built on it. The
 * digests in the PIN tests are computed with the functions under test, so the fixed table is what
 * ties them to the standard.
 */
import { describe, expect, test } from 'vitest'
import { deployment } from '../base/deployment.js'
import { isPinDigest, matchesAnyPin, pinDigest, pinMatches } from './pin.js'
import { sha256Pure } from './sha256.js'

// 55 characters are the most that fit one block with their padding.
test.each([
  ['abc', 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad'],
  ['', 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855'],
  ['\u00e9', 'de2e331d891ae267a7009cb45b4e8830f170e0c937288ea2731a1941c7a53b0d'],
  ['a'.repeat(55), '9f4390f8d30c2dd92ec9f095b65e2b9ae9b0a925a5258e241c9f1e910f734318'],
  ['a'.repeat(56), 'b35439a4ac6f0948b6d6f9e3c6af0f5f590ce20f1bde7090ef7970686ec6738a'],
  ['a'.repeat(64), 'ffe054fe7ae0cb6dc65c3af9b61d5209f439851db43d0ba5997337df154668eb'],
  ['a'.repeat(200), 'c2a908d98f5df987ade41b5fce213067efbcc21ef2240212a41e54b5e7c28ae5'],
])('the SHA-256 digest of "%s"', (text, digest) => {
  expect(sha256Pure(text)).toBe(digest)
})

// Each row holds what is typed, what is stored and whether they match. A digest that is typed in
// is hashed like any other PIN, so it doesn't equal its stored copy.
describe('pinMatches', () => {
  test.each([
    ['the PIN itself', ' 1234 ', '1234', true],
    ['a PIN stored as a number', '1234', 1234, true],
    ['its digest', '1234', pinDigest('1234'), true],
    ['the digest of a PIN that was stored with blanks', '1234', pinDigest(' 1234 '), true],
    ['its digest in capitals', '1234', pinDigest('1234').toUpperCase(), true],
    ['its older digest without salt', '1234', sha256Pure('1234'), true],
    ['another PIN', '1234', '12345', false],
    ['the digest of another PIN', '1234', pinDigest('4321'), false],
    ['no PIN', '', '', false],
    ['blanks', ' ', ' ', false],
    ['a missing credential', 'undefined', undefined, false],
    ['a digest that is typed in', pinDigest('1234'), pinDigest('1234'), false],
  ])('%s', (_, entered, credential, expected) => {
    expect(pinMatches(entered, credential)).toBe(expected)
  })

  test('one of several credentials is enough', () => {
    // Missing and empty credentials are passed over without ending the search, so the third one is
    // still reached.
    expect(matchesAnyPin('1234', [undefined, '', '1234'])).toBe(true)
    expect(matchesAnyPin('1234', ['', '4321'])).toBe(false)
  })
})

test('a digest is salted, and known by its form', () => {
  // In this order: every device has its PINs stored so, and their text nowhere else.
  expect(pinDigest('1234')).toBe(sha256Pure(`1234${deployment.pinSalt}`))
  expect(isPinDigest(pinDigest('1234'))).toBe(true)
  expect(isPinDigest('1234')).toBe(false)
})
