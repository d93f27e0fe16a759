import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { neverCanceled } from '../../foundation/tasks/cancellation'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { editRate, show } from '../../model/transcript/testing/speech'
import type { BufferResult } from '../recognizers/Recognizer'
import { type Recognizers, SegmentTranscriberQueue, type TranscriptionOrder } from './SegmentTranscriberQueue'
import { createSegments, getChunkDuration, resolveOverlaps } from './segments'
import { transcribe } from './transcribe'

let requests: number[][]
beforeEach(() => {
  requests = []
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {})
})

const order = (duration: number): TranscriptionOrder => ({
  languageCode: 'en-US',
  editRate,
  startTime: 0,
  duration,
  cancelToken: neverCanceled,
  async getEncodedSound(start, end) {
    requests.push([start, end])
    return new Uint8Array()
  },
})

const words = (text: string, start: number, count: number, length: number) =>
  Array.from({ length: count }, (_, i) => ({
    text,
    start: start + i * length,
    end: start + (i + 1) * length,
    lang: 'en',
  }))

/** Each recognizer gives the next answer. */
const answering = (...answers: (BufferResult | Promise<BufferResult> | Error)[]): Recognizers => ({
  providesProgressUpdates: () => false,
  makeBufferRecognizer: async () => ({
    resultCallbacks: [],
    async transcribe() {
      const answer = answers.shift()!
      if (answer instanceof Error) throw answer
      return answer
    },
  }),
})

test('a failed recognition is tried once more, and a pause fills the rest of the range', async () => {
  const updates: string[] = []
  const [chunk] = await transcribe(
    { ...order(5), onPartialTranscript: (words, _, status) => updates.push(`${status} ${words.length}`) },
    answering(new Error('first'), [words('a', 1, 1, 1), 1000]),
  )
  expect(updates).toEqual(['intermediate 0', 'intermediate 0', 'end-of-transcript 1'])
  expect(show(chunk.transcriptItems)).toEqual(['a 1-2', '_ 2-5'])
  expect(chunk).toMatchObject({ start: 0, end: 5, hasTranscriptScrunch: false })
})

test('the bar and the time left follow a service that tells how far it has heard', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const values: (number | null)[] = []
  const minutesLeft: number[] = []
  const onProgress: TranscriptionOrder['onProgress'] = ({ value, estimatedFinish }) => {
    values.push(value)
    minutesLeft.push((estimatedFinish - Date.now()) / 60_000)
  }
  const recognizers: Recognizers = {
    providesProgressUpdates: () => false,
    makeBufferRecognizer: async () => ({
      resultCallbacks: [],
      async transcribe(_sound, _type, _token, duration, _limit, onHeard) {
        vi.setSystemTime(Date.now() + 20 * 60_000)
        onHeard?.(duration / 2)
        return [[], 1000]
      },
    }),
  }
  await transcribe({ ...order(60), onProgress }, recognizers)
  expect(minutesLeft[0]).toBeLessThan(1)
  expect(minutesLeft[1]).toBeGreaterThan(10)
  const [unknown, half, whole] = values
  expect([unknown, whole! / half!]).toEqual([null, 2])
})

test.each<[string, (BufferResult | Error)[], number]>([
  ['second', [new Error('first'), new Error('second')], 2],
  ['Canceled by user', [UserCanceledError], 1],
  ['Error codes: [1006]', [[[], 1006]], 1],
])('it fails with "%s"', async (message, answers, tries) => {
  await expect(transcribe(order(5), answering(...answers))).rejects.toThrow(message)
  expect(requests).toHaveLength(tries)
})

const scrunched = (count: number): BufferResult => [
  [...words('before', 0, 1, 1), ...words('fast', 2, count, 0.01), ...words('slow', 4, 9, 1)],
  1000,
]

test('fifteen words in a second are recognised again, with the eight behind them', async () => {
  await transcribe(order(13), answering(scrunched(14)))
  expect(requests).toEqual([[0, 13]])

  const chunks = await transcribe(order(13), answering(scrunched(15), [words('new', 1, 1, 1), 1000]))
  expect(requests.at(-1)).toEqual([1, 12])
  expect(chunks.map(chunk => show(chunk.transcriptItems))).toEqual([['before 0-1', 'new 2-3', 'slow 12-13']])
})

test('what is scrunched again stays as a chunk of its own', async () => {
  const chunks = await transcribe(order(14), answering(scrunched(20), scrunched(20)))
  expect(chunks.map(chunk => [chunk.start, chunk.end, chunk.hasTranscriptScrunch])).toEqual([
    [0, 1, false],
    [1, 12, true],
    [12, 14, false],
  ])
})

test('eight segments run at a time, and a short rest joins the last', async () => {
  const segments = createSegments(0, 620, getChunkDuration(620), 30)
  expect([segments[0], segments.at(-1)]).toEqual([
    [0, 62],
    [540, 620],
  ])
  const { promise, resolve } = Promise.withResolvers<BufferResult>()
  const chunks = new SegmentTranscriberQueue(
    order(620),
    segments,
    answering(...segments.map(() => promise)),
  ).processJobs()
  await expect.poll(() => requests.length).toBe(8)
  resolve([words('a', 5, 1, 1), 1000])
  expect(show((await chunks)[0].transcriptItems).slice(-3)).toEqual(['a 485-486', 'a 545-546', '_ 546-620'])
})

test('in an overlap the earlier segment’s words stay, and one that starts exactly at its cut', () => {
  const [, second] = resolveOverlaps([
    { start: 0, end: 32, words: words('early', 30, 1, 0.3) },
    { start: 30, end: 60, words: [...words('twice', 0.29, 1, 0.01), ...words('kept', 0.3, 1, 1)] },
  ])
  expect(second).toMatchObject({ start: 30.3, words: [{ text: 'kept', start: 0, end: 1 }] })
})
