import { expect, test } from 'vitest'
import { EMPTY_PLAN, FIELDS_PER_PIECE, type MixPlan } from './MixPlan'
import { ENDED_RUN, GAPS, PLAYED, PlayerMemory, REQUESTED_RUN } from './PlayerMemory'
import { type FetchedSamples, placeInRun, RingMixer, type Run } from './RingMixer'
import { RingReader } from './RingReader'
import { FADE_FRAMES, type SampleSource, SoundMixer } from './SoundMixer'

const FRAMES = 100_000

/** Two sources whose samples tell where they come from, cut into pieces of 777 samples with a hole after each. */
const samples: SampleSource = {
  read: (source, first, count, { left, right }, at) => {
    for (let index = 0; index < count; index++) {
      left[at + index] = Math.fround((first + index + 1) / 2 ** 20 + source / 4)
      if (right) right[at + index] = -left[at + index]
    }
  },
}

function planOf(outputGain: number): MixPlan {
  const pieces: number[][] = []
  for (let first = 0; first < FRAMES; first += 800) {
    pieces.push([first, first + 777, (first / 800) % 2, 5 * first, 1, first % 1600 ? 0 : -1 / 2000])
  }
  const flat = new Float64Array(pieces.flat())
  expect(flat.length).toBe(pieces.length * FIELDS_PER_PIECE)
  return { ...EMPTY_PLAN, frameCount: FRAMES, outputGain, paths: ['a', 'b'], pieces: flat }
}

function mixed(plan: MixPlan, first: number, count: number) {
  const sound = { left: new Float32Array(count), right: new Float32Array(count) }
  new SoundMixer(plan, samples).mix(first, count, sound)
  return sound
}

function openPlayer(run: Run, fetched: Partial<FetchedSamples> = {}) {
  const memory = new PlayerMemory()
  const mixer = new RingMixer(memory, { ...samples, has: () => true, fetch: () => {}, ...fetched })
  const reader = new RingReader(memory)
  const left = new Float32Array(128)
  const right = new Float32Array(128)
  mixer.setPlan(planOf(1))
  memory.numbers[REQUESTED_RUN] = run.id
  mixer.start(run)
  /** What the audio thread gives out; the mixer gets a turn every few blocks. */
  const listen = (blocks: number, fillEvery = 4) => {
    const heard = { left: new Float32Array(blocks * 128), right: new Float32Array(blocks * 128) }
    for (let block = 0; block < blocks; block++) {
      reader.process(left.fill(0), right.fill(0))
      heard.left.set(left, block * 128)
      heard.right.set(right, block * 128)
      if (block % fillEvery === 0) mixer.fill()
    }
    return heard
  }
  return { memory, mixer, listen }
}

const whole: Run = { id: 1, first: 0, rangeStart: 0, rangeEnd: FRAMES, isLooped: false }

test('any two ways to cut the timeline into blocks sound the same', () => {
  const plan = planOf(0.7)
  const inOne = mixed(plan, 0, 10_000)
  const inParts = { left: new Float32Array(10_000), right: new Float32Array(10_000) }
  const mixer = new SoundMixer(plan, samples)
  for (let first = 0; first < 10_000; first += 125) mixer.mix(first, 125, inParts, first)
  expect(inParts).toEqual(inOne)
  expect(inOne.left[777]).toBe(0)
  expect(inOne.left[776]).not.toBe(0)
})

test('the audio thread hears every sample of a range once, then the end', () => {
  const run = { ...whole, first: 1234, rangeStart: 1234, rangeEnd: 71_234 }
  const { memory, listen } = openPlayer(run)
  const heard = listen(600)
  const expected = mixed(planOf(1), 1234, 70_000)
  const [start, end] = [FADE_FRAMES, 70_000 - FADE_FRAMES]
  expect(heard.left.subarray(start, end)).toEqual(expected.left.subarray(start, end))
  expect(heard.right.subarray(start, end)).toEqual(expected.right.subarray(start, end))
  expect(heard.left.subarray(70_000).every(sample => sample === 0)).toBe(true)
  expect([memory.numbers[ENDED_RUN], memory.numbers[PLAYED], memory.numbers[GAPS]]).toEqual([1, 70_000, 0])
})

test('a loop goes on at its start, and the place in it is known', () => {
  const run = { ...whole, first: 5000, rangeStart: 1000, rangeEnd: 6000, isLooped: true }
  const heard = openPlayer(run).listen(200).left
  const timeline = mixed(planOf(1), 0, 6000).left
  const differing = [...heard.keys()].filter(index => heard[index] !== timeline[placeInRun(run, index)])
  const isNearEdge = (index: number) =>
    index < FADE_FRAMES || (index + 4000 + FADE_FRAMES) % 5000 < 2 * FADE_FRAMES
  expect(differing.filter(index => !isNearEdge(index))).toEqual([])
  expect([999, 1000, 6000].map(frames => placeInRun(run, frames))).toEqual([5999, 1000, 1000])
})

test('nothing clicks: starts, cuts, the shortest pieces, steps of volume, silence, loops, edits and ends', () => {
  const wave: SampleSource = {
    read: (source, first, count, { left, right }, at) => {
      for (let index = 0; index < count; index++) {
        left[at + index] = Math.sin((first + index) / 60 + source)
        if (right) right[at + index] = left[at + index]
      }
    },
  }
  const pieces = [
    [0, 5000, 0, 111, 1, 0],
    [5000, 8990, 0, 333, 1, 0],
    [8990, 8990, 1, 20, 1, 0],
    [8990, 8991, 1, 70, 1, 0],
    [8991, 12_000, 0, 333, 0.3, 0],
    [12_000, 12_050, 1, 20, 1, 0],
    [12_050, 15_000, 1, 90, 1, -1 / 6000],
    [17_000, 17_029, 0, 90, 1, 0],
    [17_029, 29_990, 0, 70, 1, 0],
    [29_990, 30_000, 0, 70, 0.9, 0],
  ]
  const plan = { ...planOf(1), pieces: new Float64Array(pieces.flat()), frameCount: 30_000 }
  const largestStep = (heard: Float32Array) =>
    heard.reduce((largest, sample, index) => Math.max(largest, Math.abs(sample - (heard[index - 1] ?? 0))), 0)

  const loop = openPlayer({ ...whole, first: 4030, rangeStart: 1030, rangeEnd: 16_555, isLooped: true }, wave)
  loop.mixer.setPlan(plan)
  const once = openPlayer({ ...whole, first: 50, rangeStart: 50, rangeEnd: 29_000 }, wave)
  once.mixer.setPlan(plan)
  const beforeEdit = once.listen(20).left
  once.mixer.setPlan({
    ...plan,
    pieces: new Float64Array(pieces.flat().map(value => (value === 111 ? 222 : value))),
  })
  const afterEdit = once.listen(250).left
  expect(largestStep(loop.listen(600).left)).toBeLessThan(0.04)
  expect(largestStep(new Float32Array([...beforeEdit, ...afterEdit]))).toBeLessThan(0.04)
  expect(once.memory.numbers[ENDED_RUN]).toBe(1)

  const short = openPlayer(whole, wave)
  short.mixer.setPlan(plan)
  const heard = [...short.listen(40).left]
  short.memory.numbers[REQUESTED_RUN] = 2
  short.mixer.start({ ...whole, id: 2, rangeEnd: 1000 })
  heard.push(...short.listen(8).left)
  // Paused 24 samples before its end.
  short.memory.numbers[REQUESTED_RUN] = 3
  short.mixer.start({ ...whole, id: 3 })
  heard.push(...short.listen(10).left)
  // Now the timeline ends behind the playhead.
  short.mixer.setPlan({ ...plan, pieces: new Float64Array([0, 800, 0, 111, 1, 0]), frameCount: 800 })
  heard.push(...short.listen(30).left)
  expect(largestStep(new Float32Array(heard))).toBeLessThan(0.04)
  expect(short.memory.numbers[ENDED_RUN]).toBe(3)
})

test('an edit is heard within 50 ms, without a gap or a jump', () => {
  const { memory, mixer, listen } = openPlayer(whole)
  listen(100)
  mixer.setPlan(planOf(0.5))
  const heard = listen(100).left
  const before = mixed(planOf(1), 12_800, 12_800).left
  const after = mixed(planOf(0.5), 12_800, 12_800).left
  const change = heard.findIndex((sample, index) => sample !== before[index])
  expect(change).toBeLessThan(2400)
  expect(heard.subarray(change + 300)).toEqual(after.subarray(change + 300))
  expect(memory.numbers[GAPS]).toBe(0)
})

test('while the samples of an edit are still on their way, the old sound goes on', () => {
  let isThere = true
  const { memory, mixer, listen } = openPlayer(whole, { has: () => isThere })
  listen(10)
  isThere = false
  mixer.setPlan(planOf(0.5))
  expect(listen(60).left).toEqual(mixed(planOf(1), 1280, 60 * 128).left)
  isThere = true
  mixer.fill()
  listen(40)
  expect(listen(10).left).toEqual(mixed(planOf(0.5), 110 * 128, 1280).left)
  expect(memory.numbers[GAPS]).toBe(0)
})

test('a timeline that is cut shorter ends the run, and a pause fades out', () => {
  const { memory, mixer, listen } = openPlayer(whole)
  listen(10)
  mixer.setPlan({ ...planOf(1), frameCount: 2000 })
  listen(20)
  expect(memory.numbers[ENDED_RUN]).toBe(1)

  const paused = openPlayer(whole)
  paused.listen(4)
  paused.memory.numbers[REQUESTED_RUN] = 0
  const heard = paused.listen(2).left
  expect(heard[0]).not.toBe(0)
  expect(heard.subarray(127).every(sample => sample === 0)).toBe(true)
  expect(paused.memory.numbers[PLAYED]).toBe(512)
})

test('playback that starts over elsewhere leaves the sound before it to fade out', () => {
  const { memory, mixer, listen } = openPlayer(whole)
  listen(4)
  memory.numbers[REQUESTED_RUN] = 2
  mixer.start({ ...whole, id: 2, first: 50_000 })
  const fading = mixed(planOf(1), 512, 128).left.map((sample, index) => sample * (1 - (index + 1) / 128))
  expect(listen(1).left).toEqual(fading)
  const started = listen(100).left.subarray(FADE_FRAMES)
  expect(started).toEqual(mixed(planOf(1), 50_000, 12_800).left.subarray(FADE_FRAMES))
})
