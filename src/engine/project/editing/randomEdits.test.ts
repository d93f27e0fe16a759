import { expect, test } from 'vitest'
import { openTestProject } from '../../testing/openTestProject'
import { PlainDocument, type Sample } from '../../testing/PlainDocument'
import type { Random } from '../../testing/random'
import { seededRandom } from '../../testing/seededRandom'
import type { EngineProject } from '../EngineProject'

const STEPS = 400
const NEW_LENGTH = 7
const SILENCE: Sample = { media: 0, normalization: 1, volume: 1 }

function open() {
  const { project, library, reopen } = openTestProject('a10 b10 c10 d10')
  library.add('/media/new.wav', { duration: NEW_LENGTH / 10, sound: () => 0.5 })
  const plain = new PlainDocument()
  plain.samples = Array.from(project.getAudioSamples(0, 40), media => ({ ...SILENCE, media }))
  plain.words = project.transcription.allData()
  return { project, plain, reopen }
}

test('random edits do what they do to a plain document, and undo and redo go through the same states', async () => {
  const random = seededRandom()
  const { project, plain } = open()
  const states = [await project.toJSON('')]

  for (let step = 0; step < STEPS; step++) {
    const steps = project.undoCount
    const edit = editRandomly(random, project, plain)
    expect(describeProject(project), `after step ${step}: ${edit}`).toEqual(describePlain(plain))
    expect(project.undoCount - steps, `${edit} in step ${step}`).toBeLessThanOrEqual(1)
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

test('whatever was edited before, a deletion that is restored at once leaves no trace, and the file opens', async () => {
  const random = seededRandom()
  const { project, plain, reopen } = open()
  for (let step = 0; step < STEPS; step++) {
    editRandomly(random, project, plain)
    if (project.duration === 0) continue
    const slope = { left: random.next(), right: random.next() }
    project.addVolumeKeyframeAtTime(random.below(project.duration + 1), slope)
    const before = await project.toJSON('')
    const start = random.below(project.duration)
    project.rippleDeleteRangeAndCreateDeletionPoint(start, 1 + random.below(20))
    project.restoreDeletionPointAtTime(start)
    expect(await project.toJSON(''), `after step ${step}`).toBe(before)
    expect(JSON.parse(await reopen(before).toJSON(''))).toEqual(JSON.parse(before))
  }
})

/** Makes one edit in both, and names it. */
function editRandomly(random: Random, project: EngineProject, plain: PlainDocument): string {
  const start = pickTime(random, plain)
  const end = pickTime(random, plain, start)
  const duration = end - start
  const edits: Record<string, () => void> = {
    delete() {
      project.rippleDelete(start, duration)
      plain.delete(start, end, false)
    },
    deleteWithPoint() {
      project.rippleDeleteRangeAndCreateDeletionPoint(start, duration)
      plain.delete(start, end, true)
    },
    deleteNeighbours() {
      const middle = Math.min(end, pickTime(random, plain, start))
      project.rippleDeleteMultiple([
        { start: middle, duration: end - middle },
        { start, duration: middle - start },
      ])
      plain.delete(middle, end, false)
      plain.delete(start, middle, false)
    },
    restore() {
      if (plain.points.length === 0) return
      const { time } = random.pick(plain.points)
      project.restoreDeletionPointAtTime(time)
      plain.restore(time)
      plain.words = project.transcription.allData()
      plain.scenes = project.sections.allData()
    },
    insertSilence() {
      const movesScenes = random.below(2) === 1
      project.rippleInsertSilence(start, 3, movesScenes, false)
      plain.insert(start, [SILENCE, SILENCE, SILENCE], movesScenes)
    },
    insertFile() {
      project.rippleInsert(start, '/media/new.wav', true, false)
      const volume = project.getVolumeAtTime(start).right
      expect(volume).toBeGreaterThan(0)
      plain.insert(start, Array(NEW_LENGTH).fill({ media: 0.5, normalization: 1, volume }), true)
    },
    copy() {
      project.copy(start, duration)
      plain.copy(start, end)
    },
    paste() {
      project.paste(start)
      plain.paste(start)
    },
    setVolume() {
      const volume = random.pick([0, 0.5, 1])
      project.setVolumeInRange(start, duration, volume)
      plain.change(start, end, { volume })
    },
    normalize() {
      const normalization = random.pick([0.5, 1, 2])
      project.setVolumeNormalizationInRange(start, duration, normalization)
      plain.change(start, end, { normalization })
    },
    setWord() {
      const value = `w${random.below(1000)}`
      project.transcription.addKeyframeAtTime(start, value)
      plain.setWord(start, value)
    },
    setScene() {
      const value = `s${random.below(1000)}`
      project.sections.addKeyframeAtTime(start, value)
      plain.setScene(start, value)
    },
    removeScene() {
      project.sections.removeKeyframeAtTime(start)
      plain.scenes = plain.scenes.filter(({ time }) => time !== start)
    },
  }
  const name = random.pick(Object.keys(edits).slice(0, plain.length > 150 ? 3 : undefined))
  edits[name]()
  return `${name} from ${start} to ${end}`
}

/** Mostly where something begins: that is where edits go wrong. After another time, one that is near it. */
function pickTime(random: Random, { words, scenes, points, length }: PlainDocument, after = -1): number {
  const last = after < 0 ? length : Math.min(length, after + 12)
  const anywhere = Math.min(last, after + 1 + random.below(last - after))
  const starts = [...words, ...scenes, ...points].map(({ time }) => time)
  return random.pick([anywhere, ...starts.filter(time => time > after && time <= last)])
}

const describeProject = (project: EngineProject) => ({
  sound: rounded(project.getAudioSamples(0, project.duration)),
  words: project.transcription.allData(),
  scenes: project.sections.allData(),
  points: project.timesOfDeletionPoints(),
})

const describePlain = (plain: PlainDocument) => ({
  sound: rounded(plain.heard),
  words: plain.words,
  scenes: plain.scenes,
  points: plain.pointTimes,
})

const rounded = (samples: Iterable<number>) => Array.from(samples, sample => Math.round(sample * 1e6))
