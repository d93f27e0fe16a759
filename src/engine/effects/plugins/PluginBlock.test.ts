/*
 * Checks on a fake clock how long a `PluginBlock` waits for slow answers and when it changes
 * between dry and wet sound. `openBlock` joins a block to a pretend plug-in, whose speed a test
 * may change between calls of `play`. The position runs on across those calls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PluginBlock } from './PluginBlock'
import { PluginFeed } from './PluginFeed'

const STEP = 10
const LATENCY = 3

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A plug-in that turns the sound upside down. The sound counts its own samples, so each tells where it came from. */
function openBlock() {
  const plugin = { millisecondsPerStep: 1, end: () => {} }
  const block = new PluginBlock(
    LATENCY,
    { sampleRate: 1000, stepLength: STEP, channelCount: 1 },
    new PluginFeed((onAnswer, onEnd) => {
      let busyUntil = 0
      plugin.end = onEnd
      return {
        send(samples) {
          // Steps queue up: one slow step also delays the answers to those sent after it.
          busyUntil = Math.max(busyUntil, performance.now()) + plugin.millisecondsPerStep
          // Inverted and 3 samples late, as `LATENCY` promises: sample 10 comes back as -7.
          setTimeout(() => onAnswer(samples.map(sample => LATENCY - sample)), busyUntil - performance.now())
        },
        close() {},
      }
    }),
  )
  let position = 0
  /** As fast as the block lets it, or with a pause after each step. */
  const play = async (steps: number, pause = 0) => {
    const heard: string[] = []
    let waited = 0
    for (let count = 0; count < steps; count++, position += STEP) {
      const samples = Float32Array.from({ length: STEP }, (_, index) => position + index)
      let answer = block.process([samples])?.then(() => {
        answer = undefined
      })
      for (; answer; waited++) await vi.advanceTimersByTimeAsync(1)
      // The dry sample here equals its position less the delay, so 1 means dry and -1 wet.
      const ratio = samples[STEP - 1] / (position + STEP - 1 - block.delay)
      heard.push({ '1': 'dry', '-1': 'wet' }[ratio] ?? 'between')
      await vi.advanceTimersByTimeAsync(pause)
    }
    // A single word only if the last ten steps agree.
    return { waited, end: [...new Set(heard.slice(-10))].join() }
  }
  return { plugin, play }
}

test.each([
  ['is too slow', 30],
  ['hangs', 1e6],
])('a plug-in that %s holds the sound up for less than the player has in stock', async (_, milliseconds) => {
  const { plugin, play } = openBlock()
  expect((await play(120)).end).toBe('wet')
  plugin.millisecondsPerStep = milliseconds
  expect((await play(10)).waited).toBeLessThan(70)
  const { waited, end } = await play(100)
  expect([waited < 300, end]).toEqual([true, 'dry'])
})

test('a plug-in that was late is heard again, and one that is gone is not waited for', async () => {
  const { plugin, play } = openBlock()
  await play(120)
  plugin.millisecondsPerStep = 500
  await play(1, 10)
  plugin.millisecondsPerStep = 1
  // These 25 pauses take 250 ms, so the answer due after 500 ms is still out.
  expect((await play(25, 10)).end).toBe('dry')
  expect((await play(50, 10)).end).toBe('wet')
  plugin.end()
  expect(await play(20)).toEqual({ waited: 0, end: 'dry' })
})
