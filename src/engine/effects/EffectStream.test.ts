import { expect, test } from 'vitest'
import { effects } from '../effects'
import { parametersOf } from '../project/effects/effectParameters'
import { decibelsOf, differenceOf, filtered, steep, sumOf, tone, whiteNoise } from '../testing/flaws'
import { randomFrom } from '../testing/random'
import { effectWith, throughEffects } from '../testing/throughEffects'
import { peakOf } from './parts/levels'

const RATE = 48_000
const ids = Object.values(effects)
const idle = {
  Processing: '0',
  Amount: '0',
  'De-Clip': '0',
  'Hum/Buzz Control': 'Enabled',
  Emphasis: 'Enabled',
}
const noise = (length: number, seed?: number) => whiteNoise(length, seed).map(sample => sample / 4)
const largestDifference = (one: Float32Array, other: Float32Array) => peakOf([differenceOf(one, other)])

test.each([44_100, 48_000, 22_050, 96_000])(
  'at amount 0 all effects in a row leave every sample as and where it was, at %i Hz',
  sampleRate => {
    const channels = [noise(sampleRate / 2), noise(sampleRate / 2, 2)]
    const chain = ids.map(id => effectWith(id, { ...idle, 'Gain 1': '12' }))
    const treated = throughEffects(channels, chain, { sampleRate, lessonSeconds: 0.2 })
    expect(treated.map((samples, channel) => largestDifference(samples, channels[channel]))).toEqual([0, 0])
  },
)

test.each([44_100, 48_000, 96_000])("the network's own delay is made up for at %i Hz", sampleRate => {
  const sound = filtered(
    noise(sampleRate / 2),
    sampleRate,
    ...steep('highPass', 2000),
    ...steep('lowPass', 12_000),
  )
  const chain = [effectWith(effects.dfnNoiseRemoval, { Amount: '0.1' })]
  const [left, right] = throughEffects([sound, new Float32Array(sound.length)], chain, { sampleRate })
  expect(decibelsOf(differenceOf(left, sound)) - decibelsOf(sound)).toBeLessThan(-35)
  expect(peakOf([right])).toBe(0)
})

test.each([effects.deEsser, effects.plosiveRemover])('"Diff" of %s plays what is taken away', id => {
  const sound = sumOf(noise(RATE / 2), tone(RATE / 2, RATE, 40))
  const [[kept], [removed]] = ['Disabled', 'Enabled'].map(Diff =>
    throughEffects([sound], [effectWith(id, { Diff })]),
  )
  expect(peakOf([removed])).toBeGreaterThan(0.05)
  expect(largestDifference(sumOf(kept, removed), sound)).toBeLessThan(1e-6)
})

test.each(ids)('%s treats a voice alike when one channel has it the wrong way round', id => {
  const sound = sumOf(noise(RATE / 2), tone(RATE / 2, RATE, 300))
  const treat = (right: Float32Array) =>
    throughEffects([sound, right], [effectWith(id)], { lessonSeconds: 0.2 })
  const [expected] = treat(sound)
  const [left, right] = treat(sound.map(sample => -sample))
  expect(largestDifference(left, expected)).toBeLessThan(1e-5)
  expect(peakOf([sumOf(left, right)])).toBeLessThan(1e-5)
})

test('nothing of the lesson is heard, and after a sound digital silence comes back', () => {
  const sound = new Float32Array(5 * RATE)
  sound.set(noise(RATE / 2), RATE / 2)
  const chain = ids.map(id => effectWith(id, { 'Hum/Buzz Control': 'Disabled', 'Gain 1': '9' }))
  const [treated] = throughEffects([sound], chain, { lessonSeconds: 1 })
  expect(peakOf([treated.subarray(0, 0.4 * RATE)])).toBeLessThan(1e-9)
  expect(peakOf([treated])).toBeGreaterThan(0)
  expect(peakOf([treated.subarray(2 * RATE)])).toBe(0)
})

test.each(ids)('no input and no setting makes %s give NaN or run away', id => {
  const random = randomFrom(7)
  const parts = [
    tone(RATE / 5, RATE, 90, 9).map(Math.sign),
    new Float32Array(RATE / 10).fill(1),
    noise(RATE / 10).map(sample => sample * 1e-30),
    noise(RATE / 10).map(() => random.pick([Number.NaN, Number.POSITIVE_INFINITY, -1e30, 0])),
    new Float32Array(RATE / 10).map((_, at) => (at % 2 ? 1 : -1)),
    tone(RATE, RATE, 1000, 0.1),
  ]
  const sound = Float32Array.from(parts.flatMap(part => [...part]))
  const anySettings = () =>
    parametersOf(id).map(({ name, toText }) => [name, toText(random.pick([0, 1, random.next()]))])
  const effectsAt = (sample: number) => [
    effectWith(id, sample < 0.6 * RATE ? Object.fromEntries(anySettings()) : {}),
  ]
  const [treated] = throughEffects([sound], effectsAt(0), { effectsAt })
  // The stream turns NaN into silence, so an effect that has caught one shows by giving nothing.
  const end = peakOf([treated.subarray(-RATE / 5, -RATE / 10)])
  expect(end).toBeGreaterThan(1e-4)
  expect(end).toBeLessThan(0.5)
})

test.each(ids)('no dial or switch of %s clicks when it jumps', id => {
  const sound = sumOf(tone(RATE * 1.5, RATE, 47, 0.1), tone(RATE * 1.5, RATE, 331, 0.03))
  const bands = { 'Gain 0': '6', 'Gain 1': '6', 'Gain 2': '6', 'Gain 3': '6', 'Gain 4': '6' }
  const jumps = parametersOf(id).flatMap(({ name, toText }) => [
    { [name]: toText(0) },
    { [name]: toText(0.8) },
    {},
  ])
  const effectsAt = (sample: number) => [
    effectWith(id, { ...bands, ...jumps[Math.floor((sample / sound.length) * jumps.length)] }),
  ]
  const [treated] = throughEffects([sound], effectsAt(0), { effectsAt })
  // A click has highs, which the sound itself lacks.
  const highs = filtered(treated, RATE, ...steep('highPass', 6000)).subarray(RATE / 20, -RATE / 20)
  expect(peakOf([highs])).toBeLessThan(0.001)
})
