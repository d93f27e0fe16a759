import { once } from 'node:events'
import { afterAll, afterEach, expect, test } from 'vitest'
import type { Answer } from '../../../services/frame/Service'
import { sendRecords } from '../../../services/frame/sendRecords'
import { Settings } from '../../foundation/settings/Settings'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { ttsOutputFormatOptions } from '../strategies/outputQualities'
import { createStrategyForProvider } from '../strategies/strategySelection'
import type { TtsProvider } from '../strategies/TtsProviderStrategy'
import { startVoiceServices } from '../testing/startVoiceServices'
import { generateSpeech } from './generateSpeech'
import { handleGenerateSpeechError } from './handleGenerateSpeechError'
import { combineAlignmentInfo, createPartialItemsFromSourceText } from './partialItems'
import { processResponseStream } from './processResponseStream'

const shim = installNodeTestShim()
const services = await startVoiceServices()
afterEach(() => {
  services.answerWith()
  Settings.ttsPronunciationReplacements = []
})
afterAll(() => services.close().then(shim.dispose))

function configure(provider: TtsProvider = 'microsoft', outputFormat = ttsOutputFormatOptions.ultra) {
  const strategy = createStrategyForProvider(provider)
  return strategy.applyGenerationSettings(strategy.buildConfig({ id: 'old' }, 'it'), { outputFormat })
}

const someSound = { audio: 'AQIDBA==', audioFormat: 'base_64' }
const timed = (...words: [string, number, number][]) => ({
  words: words.map(word => word[0]),
  wordStartTimesSeconds: words.map(word => word[1]),
  wordEndTimesSeconds: words.map(word => word[2]),
})

test.each([
  ['microsoft', 'low'],
  ['microsoft', 'ultra'],
  ['elevenlabs', 'medium'],
] as const)(
  '%s in %s quality gives samples at 44.1 kHz, with the words in place',
  async (provider, quality) => {
    const result = await generateSpeech(
      'Anna ama Roma.',
      configure(provider, ttsOutputFormatOptions[quality]),
    )
    const { partialItems, audioData, audioSampleRate } = result._unsafeUnwrap()
    const samples = new Int16Array(audioData.buffer)
    expect(audioSampleRate).toBe(44_100)
    expect(partialItems.map(item => item.text)).toEqual(['Anna', 'ama', 'Roma.'])
    expect(samples.findIndex(sample => Math.abs(sample) > 1000) / 44_100).toBeCloseTo(
      partialItems[0].start,
      1,
    )
    expect(samples.findLastIndex(sample => Math.abs(sample) > 100) / 44_100).toBeCloseTo(
      partialItems[2].end,
      1,
    )
  },
)

test('the dictionary changes what is sent, but not the words that come back', async () => {
  Settings.ttsPronunciationReplacements = [{ source: 'sql', replacement: 'S Q L' }]
  let sent: unknown
  services.answerWith(async call => {
    sent = await call.req.json()
    return call.json({
      ...someSound,
      alignment: { words: ['S-Q-L'], wordStartTimes: [0], wordEndTimes: [1] },
    })
  })
  const result = await generateSpeech('SQL', configure())
  expect(sent).toMatchObject({ text: 'S-Q-L' })
  expect(result._unsafeUnwrap().partialItems).toEqual([{ text: 'SQL', start: 0, end: 1 }])
})

const breakOff: Answer = call =>
  sendRecords(call, async send => {
    await send(someSound)
    throw new Error('Gone')
  })

test.each<[string, Answer, object]>([
  ['503', call => call.body(null, 503), { type: 'ServiceUnavailable' }],
  ['403', call => call.body(null, 403), { message: 'No response received from the audio service.' }],
  ['nonsense', call => call.text('<html>\nnull\n{"audio":"%","audioFormat":"base_64"}'), {}],
  ['nothing', call => call.text(''), {}],
  ['half a sample', call => call.json({ ...someSound, audio: 'AQID' }), {}],
  ['the first half', breakOff, {}],
])('a service that answers %s has failed', async (_, answer, error) => {
  services.answerWith(answer)
  const result = await generateSpeech('Ciao', configure())
  expect(result._unsafeUnwrapErr()).toMatchObject({ type: 'TtsGenerationError', ...error })
})

test('a service that has died twice is asked again', async () => {
  services.answerWith(call => {
    services.answerWith(call => {
      services.answerWith()
      return breakOff(call)
    })
    return breakOff(call)
  })
  expect((await generateSpeech('Ciao', configure()))._unsafeUnwrap().partialItems).toHaveLength(1)
})

test('only signs may be answered without sound, and nothing is no text', async () => {
  expect((await generateSpeech('...', configure()))._unsafeUnwrap()).toMatchObject({
    partialItems: [{ text: '...', start: 0, end: 0 }],
    audioData: { length: 0 },
  })
  expect((await generateSpeech('', configure())).isErr()).toBe(true)
  expect((await generateSpeech('Привет, мир!', configure()))._unsafeUnwrapErr().sentence).toBe('Привет, мир!')
})

test('Cancel aborts the running request', async () => {
  const cancel = new AbortController()
  const hungUp = Promise.withResolvers<unknown>()
  services.answerWith(call =>
    sendRecords(call, async (send, signal) => {
      hungUp.resolve(once(signal, 'abort'))
      await send(someSound)
      cancel.abort(UserCanceledError)
      await hungUp.promise
    }),
  )
  expect((await generateSpeech('Ciao', configure(), cancel.signal))._unsafeUnwrapErr().type).toBe(
    'TtsCanceled',
  )
  await hungUp.promise
})

test('the user is told of a failure, but not of their own Cancel', async () => {
  await handleGenerateSpeechError({ type: 'TtsCanceled', message: '' })
  shim.dialogs.answerNext('OK')
  await handleGenerateSpeechError({ type: 'TtsForbiddenError', message: 'For the log', sentence: '你好' })
  expect(shim.dialogs.shown).toMatchObject([
    {
      title: 'Error Generating Audio',
      message: expect.stringMatching(/^An error occurred/),
      detail: expect.stringContaining('你好'),
    },
  ])
})

test('records are read however they are cut, and a damaged one costs only itself', async () => {
  const alignment = { words: ['Zoë'], wordStartTimes: [0], wordEndTimes: [1] }
  const lines = [
    `${JSON.stringify(someSound)}\r`,
    '{"audio":',
    JSON.stringify({ alignment: { ...alignment, wordEndTimes: [] } }),
    JSON.stringify({ ...someSound, audioFormat: 'hex', alignment }),
  ]
  const stream = new ReadableStream<Uint8Array>({
    start(controller) {
      for (const byte of Buffer.from(lines.join('\n'))) controller.enqueue(Uint8Array.of(byte))
      controller.close()
    },
  })
  expect(await processResponseStream(stream.getReader())).toEqual({
    audioChunks: [Uint8Array.of(1, 2, 3, 4)],
    alignments: [timed(['Zoë', 0, 1])],
  })
})

test('a word that was split between two records is joined', () => {
  const records = [
    timed(['a', 0, 1], ['b', 1, 2]),
    timed(['c', 2, 3]),
    timed(['d', 3, 4]),
    timed(['e', 4.01, 5]),
  ]
  expect(combineAlignmentInfo(records)).toEqual(timed(['a', 0, 1], ['bc', 1, 3], ['d', 3, 4], ['e', 4.01, 5]))
})

test('the written words are spread over the spoken ones', () => {
  const spoken = [0, 0.5, 1].map(start => ({ text: 'x', start, end: start + 0.25 }))
  expect(createPartialItemsFromSourceText(' one  two ', spoken)).toEqual([
    { text: 'one', start: 0, end: 0.75 },
    { text: 'two', start: 0.75, end: 1.25 },
  ])
  const french = createPartialItemsFromSourceText('«\u00A0Ça va\u00A0?\u202F» dit\u00A0elle', spoken)
  expect(french.map(({ text }) => text)).toEqual(['«\u00A0Ça', 'va\u00A0?\u202F»', 'dit', 'elle'])
  expect(createPartialItemsFromSourceText('one two', [])).toEqual([{ text: 'one two', start: 0, end: 0 }])
})
