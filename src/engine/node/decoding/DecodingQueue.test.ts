import { availableParallelism } from 'node:os'
import { expect, test } from 'vitest'
import { DecodingQueue } from './DecodingQueue'

test('a few run at once, the hurried one besides, and all get their turn', async () => {
  const queue = new DecodingQueue()
  const limit = availableParallelism()
  const decodings = Array.from({ length: 3 * limit }, () => Promise.withResolvers<void>())
  const begun: number[] = []
  const ended = decodings.map((decoding, index) =>
    queue.run(decoding, () => {
      begun.push(index)
      return index % 2 ? decoding.promise : decoding.promise.then(() => Promise.reject(new Error('broken')))
    }),
  )
  const outcomes = Promise.allSettled(ended)
  expect(begun.length).toBe(limit)
  queue.hurry(decodings.at(-1)!)
  await Promise.resolve()
  expect(begun.slice(limit)).toEqual([3 * limit - 1])
  for (const decoding of decodings) decoding.resolve()
  await outcomes
  expect(begun.toSorted((a, b) => a - b)).toEqual([...decodings.keys()])
})
