import { expect } from 'vitest'
import { pinMatches } from '../../src/domain/index.js'

/** Stands for a stored PIN in an expectation, sealed or not. */
export function storedPin(pin: string): unknown {
  return expect.toSatisfy((credential: unknown) => pinMatches(pin, credential))
}
