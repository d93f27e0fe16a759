import { onTestFailed } from 'vitest'
import { type Random, randomFrom } from './random'

/** Numbers that differ with every run and can be had again: a test that fails prints its seed. */
export function seededRandom(seed = Date.now() % 2 ** 32): Random {
  onTestFailed(() => console.error(`The random seed was ${seed}`))
  return randomFrom(seed)
}
