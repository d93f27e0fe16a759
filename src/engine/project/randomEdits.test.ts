import { expect, test } from 'vitest'
import type { TextKeyframe } from '../Fenra'
import { openTestProject, type TestProject } from '../testing/openTestProject'
import type { Random } from '../testing/random'
import { seededRandom } from '../testing/seededRandom'

const STEPS = 400

/** The document in the plainest form: what every sample sounds like, and lists of keyframes. */
interface Plain {
  samples: number[]
  words: TextKeyframe[]
  scenes: TextKeyframe[]
}

test('random edits do what they do to a plain document, and undo and redo go through the same states', async () => {
  const random = seededRandom()
  const opened = openTestProject('a10 b10 c10 d10')
  const { project, library } = opened
  library.add('/media/new.wav', { duration: 0.7, sound: () => 0.5 })
  let plain = plainFormOf(opened)
  const states = [await project.toJSON('')]

  for (let step = 0; step < STEPS; step++) {
    const steps = project.undoCount
    plain = editRandomly(random, opened, plain)
    expect(plainFormOf(opened), `after step ${step}`).toEqual(plain)
    if (project.undoCount > steps) states.push(await project.toJSON(''))
  }

  for (const state of states.toReversed()) {
    expect(await project.toJSON('')).toBe(state)
    project.undo()
  }
  expect(project.undoCount).toBe(0)
  for (const state of states) {
    expect(await project.toJSON('')).toBe(state)
    project.redo()
  }
})

test('whatever was edited before, a deletion that is restored at once leaves no trace', async () => {
  const random = seededRandom()
  const opened = openTestProject('a10 b10 c10 d10')
  const { project, library } = opened
  library.add('/media/new.wav', { duration: 0.7, sound: () => 0.5 })
  for (let step = 0; step < STEPS; step++) {
    editRandomly(random, opened, plainFormOf(opened))
    const slope = { left: random.next(), right: random.next() }
    project.addVolumeKeyframeAtTime(random.below(project.duration + 1), slope)
    const before = await project.toJSON('')
    const start = random.below(project.duration)
    project.rippleDeleteRangeAndCreateDeletionPoint(start, 1 + random.below(20))
    project.restoreDeletionPointAtTime(start)
    expect(await project.toJSON(''), `after step ${step}`).toBe(before)
  }
})

function editRandomly(random: Random, { project }: TestProject, plain: Plain): Plain {
  const { samples, words, scenes } = plain
  const length = samples.length
  const start = random.below(length + 1)
  const duration = random.below(Math.min(12, length - start + 1))
  const end = start + duration
  switch (length > 150 ? 0 : random.below(9)) {
    case 0:
      project.rippleDelete(start, duration)
      return duration === 0 ? plain : withoutSpan(plain, start, end)
    case 1: {
      project.rippleDeleteRangeAndCreateDeletionPoint(start, duration)
      return duration === 0 ? plain : withoutSpan(plain, start, end)
    }
    case 2: {
      const movesScenes = random.below(2) === 1
      project.rippleInsertSilence(start, 3, movesScenes, false)
      return withSpan(plain, start, [0, 0, 0], movesScenes)
    }
    case 3: {
      project.rippleInsert(start, '/media/new.wav', true, false)
      const inserted = Array.from(project.getAudioSamples(start, 7))
      expect(Math.min(...inserted)).toBeGreaterThan(0)
      return withSpan(plain, start, inserted, true)
    }
    case 4: {
      const level = random.pick([0, 0.5, 1])
      project.setVolumeInRange(start, duration, level)
      const changed = Array.from(project.getAudioSamples(start, duration))
      if (level === 0) expect(changed.every(sample => sample === 0)).toBe(true)
      return { ...plain, samples: samples.toSpliced(start, duration, ...changed) }
    }
    case 5: {
      const times = project.timesOfDeletionPoints()
      if (times.length > 0) project.restoreDeletionPointAtTime(random.pick(times))
      return plainFormOf({ project })
    }
    case 6: {
      const value = `w${random.below(1000)}`
      project.transcription.addKeyframeAtTime(start, value)
      return { ...plain, words: withKeyframe(words, start, value) }
    }
    case 7: {
      const value = `s${random.below(1000)}`
      project.sections.addKeyframeAtTime(start, value)
      return { ...plain, scenes: withKeyframe(scenes, start, value) }
    }
    default: {
      const scene = scenes.find(({ time }) => time >= start)
      if (scene) project.sections.removeKeyframeAtTime(scene.time)
      return { ...plain, scenes: scenes.filter(other => other !== scene) }
    }
  }
}

function withoutSpan({ samples, words, scenes }: Plain, start: number, end: number): Plain {
  const isInside = ({ time }: TextKeyframe) => time >= start && time < end
  const cut = (track: TextKeyframe[], keepsLast: (removed: TextKeyframe[]) => boolean) => {
    const removed = track.filter(isInside)
    const goesOn = end < samples.length && !track.some(({ time }) => time === end) && keepsLast(removed)
    return [
      ...track.filter(({ time }) => time < start),
      ...(goesOn ? [{ time: start, value: removed.at(-1)!.value }] : []),
      ...track
        .filter(({ time }) => time >= end)
        .map(({ time, value }) => ({ time: time - end + start, value })),
    ]
  }
  return {
    samples: samples.toSpliced(start, end - start),
    words: cut(words, removed => removed.length > 0),
    scenes: cut(scenes, removed => removed[0]?.time === start),
  }
}

function withSpan(
  { samples, words, scenes }: Plain,
  at: number,
  inserted: number[],
  movesScenes: boolean,
): Plain {
  const length = inserted.length
  const move = (track: TextKeyframe[], isMoved: (time: number) => boolean) =>
    track.map(({ time, value }) => ({ time: isMoved(time) ? time + length : time, value }))
  const word = words.findLast(({ time }) => time <= at)
  const moved = move(words, time => time >= at)
  const isSplit = word !== undefined && word.time < at && at < samples.length
  return {
    samples: samples.toSpliced(at, 0, ...inserted),
    words: isSplit ? withKeyframe(moved, at + length, word.value) : moved,
    scenes: move(scenes, time => time > at || (movesScenes && time === at)),
  }
}

function withKeyframe(track: TextKeyframe[], time: number, value: string): TextKeyframe[] {
  const others = track.filter(keyframe => keyframe.time !== time)
  return [...others, { time, value }].sort((one, other) => one.time - other.time)
}

function plainFormOf({ project }: Pick<TestProject, 'project'>): Plain {
  return {
    samples: Array.from(project.getAudioSamples(0, project.duration)),
    words: project.transcription.allData(),
    scenes: project.sections.allData(),
  }
}
