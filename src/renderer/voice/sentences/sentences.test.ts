import { setImmediate } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { fitIntoSound } from './processPartialItems'
import { WordWindow } from './WordWindow'

test('a request waits while more than a thousand words are under way', async () => {
  const wordWindow = new WordWindow()
  const finishers: (() => void)[] = []
  for (const words of [600, 600, 500, 10]) {
    void wordWindow.run(words, () => new Promise<void>(finish => finishers.push(finish)))
  }
  const countStarted = () => setImmediate().then(() => finishers.length)
  expect(await countStarted()).toBe(2)
  finishers[1]()
  expect(await countStarted()).toBe(3)
  finishers[0]()
  expect(await countStarted()).toBe(4)
})

test('whatever the service says, every word gets a time of its own inside the sound', () => {
  const said = [0.2, 0.5, 0.5, 7, 8].map(start => ({ text: 'x', start, end: start }))
  const milliseconds = fitIntoSound(said, 1).map(({ start }) => Math.round(start * 1000))
  expect(milliseconds).toEqual([0, 500, 505, 990, 995])
})
