import { expect, test, vi } from 'vitest'
import { LiveTranscript } from './LiveTranscript'
import { StreamingSpeechSampler } from './StreamingSpeechSampler'

test('interim words are shown behind the final ones until they are replaced', () => {
  const transcript = new LiveTranscript('en-US')
  const onResult = vi.fn()
  transcript.resultCallbacks.push((words, isFinal) =>
    onResult(words.map(word => word.text).join(' '), isFinal),
  )
  function receive(text: string, start: number, is_final: boolean) {
    const words = [{ word: text.toLowerCase(), punctuated_word: text, start, end: start + 1 }]
    transcript.onTranscript({ channel: { alternatives: [{ words }] }, is_final })
  }
  receive('Hello,', 0, true)
  receive('word', 2, false)
  transcript.onTranscript({})
  receive('world', 2, false)

  expect(onResult.mock.calls).toEqual([
    ['Hello ,', true],
    ['Hello , word', false],
    ['Hello , world', false],
  ])
  expect(transcript.finalizedItems).toHaveLength(2)
})

test.each([48_000, 44_100, 16_000, 8000])(
  'a minute at %i Hz stays a minute, without gaps between its blocks',
  rate => {
    const sampler = new StreamingSpeechSampler()
    const tone = Float32Array.from(
      { length: 60 * rate },
      (_, index) => Math.sin((2 * Math.PI * 100 * index) / rate) / 2,
    )
    const blocks = [sampler.processSamples(rate, tone.subarray(0, 5))]
    for (let start = 5; start < tone.length; start += 12_800) {
      blocks.push(sampler.processSamples(rate, tone.subarray(start, start + 12_800)))
    }
    const samples = new Int16Array(new Uint8Array(Buffer.concat(blocks)).buffer)

    expect(samples.length / 16_000).toBeCloseTo(60, 2)
    const steepest = samples.reduce(
      (most, now, index) => Math.max(most, Math.abs(now - (samples[index - 1] ?? now))),
      0,
    )
    expect(steepest).toBeGreaterThan(600)
    expect(steepest).toBeLessThan(1400)
  },
)
