import { afterEach, expect, test, vi } from 'vitest'
import { effects } from '../../../../engine/effects'
import { openTestProject } from '../../../../engine/testing/openTestProject'
import type { EditLength, EditTime, Seconds } from '../../../../engine/times'
import { installAnalyticsClient } from '../../../foundation/cloud/analytics'
import { maxUndoStackSize } from '../../../foundation/constants'
import { KelvistaModel } from './KelvistaModel'

const open = (words = 'a10 b5') => new KelvistaModel(openTestProject(words).project)
const rounded = (values: Iterable<number>) => Array.from(values, value => Number(value.toFixed(4)))

afterEach(() => vi.restoreAllMocks())

test('a batch is one undo step, however often it is started and ended', () => {
  const model = open()
  model.startUpdate()
  model.rippleDelete(0, 2)
  model.startUpdate()
  model.rippleDelete(0, 2)
  expect(model.batchUpdateInProgress).toBe(true)
  expect(model.endUpdate()).toBe(true)
  expect(model.endUpdate()).toBe(false)
  expect([model.batchUpdateInProgress, model.undoCount, model.duration]).toEqual([false, 1, 11])
  model.undo()
  expect([model.redoCount, model.duration]).toEqual([1, 15])
})

test('an edit outside of the history takes no step of the user with it, also when the history is full', () => {
  const model = open('a600')
  for (let edit = 0; edit <= maxUndoStackSize; edit++) model.rippleDelete(0, 1)
  const editSilently = (edit: () => void) => {
    model.startUpdate()
    edit()
    if (model.endUpdate()) model.combineLastCommands()
  }
  editSilently(() => {})
  expect(model.undoCount).toBe(maxUndoStackSize)
  editSilently(() => model.setGain(0.5))
  model.undo()
  expect([model.duration, model.getGain()]).toEqual([100, 1])

  model.clearUndoStack()
  expect([model.undoCount, model.redoCount]).toEqual([0, 0])
  editSilently(() => model.setGain(0.5))
  expect([model.undoCount, model.getGain()]).toEqual([0, 0.5])
})

test('what was deleted or copied comes back with its length', () => {
  const model = open()
  model.rippleDelete(2, 6)
  expect(model.getUndeletePoints().map(({ editTime, userTime }) => [editTime, userTime])).toEqual([[2, 0.2]])
  expect(model.undelete(2)).toEqual({ undeletedTime: 2, undeletedDuration: 4 })
  model.copy(10, 13)
  expect(model.paste(0)).toBe(3)
  expect(rounded(model.getAudioSamples(0, 4))).toEqual([0.001, 0.002, 0.003, 0.001])
})

test('sound is read as it is before the output gain, and never from outside of the project', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const model = open('a5')
  for (const gain of [1, 0.5]) {
    model.setGain(gain)
    expect(rounded(model.getAudioSamples(3, 10))).toEqual([0.004, 0.005])
    expect(rounded(model.getMinMax(1, 3))).toEqual([0.002, 0.004])
    expect(rounded(model.getPeaks(10, 0, 1, 2))).toEqual([0.001, 0.003])
    expect(model.getMinMaxSegments(2, 1, 10).map(rounded)).toEqual([[0.003], [0.004]])
  }
  expect(model.getPeaks(3, 4, 1, 2)).toHaveLength(0)
  expect(warn).not.toHaveBeenCalled()
  expect(model.getAudioSamples(-1, 10)).toEqual(new Float32Array(10))
  expect(model.getAudioSamples(5, 2)).toEqual(new Float32Array(2))
  expect(model.getAudioSamples(0, -2)).toHaveLength(0)
  expect(model.getMinMax(-1, 4)).toEqual([0, 0])
  expect(warn.mock.calls.flat()).toEqual([
    'Requested index < 0 - startIndex: -1',
    'Requested index exceeds sampleCount - startIndex: 5',
    'Requested invalid request',
    'Requested index < 0 - startIndex: -1',
  ])
  model.setGain(0)
  expect(model.getMinMax(0, 5)).toEqual([0, 0])
})

test('each effect is in the chain once, sandboxed plug-ins may repeat', () => {
  const track = vi.fn()
  const removeClient = installAnalyticsClient({ track })
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const model = open()
  expect(model.addEffect(effects.dfnNoiseRemoval)).toBe(true)
  expect(model.addEffect(effects.dfnNoiseRemoval)).toBe(false)
  expect(model.addEffect('VSTEffect-Mine', true)).toBe(true)
  expect(model.addEffect('VSTEffect-Mine', true)).toBe(true)
  model.removeEffect(0)
  expect(model.getEffects()).toEqual(['VSTEffect-Mine', 'VSTEffect-Mine'])
  expect(warn.mock.calls).toEqual([[`Tried to add effect ${effects.dfnNoiseRemoval} that already was added`]])
  const name = 'effects changed'
  expect(track.mock.calls.flat()).toMatchObject([
    { name, properties: { action: 'added', type: effects.dfnNoiseRemoval } },
    { name, properties: { action: 'added', type: 'VSTEffect-Mine' } },
    { name, properties: { action: 'added', type: 'VSTEffect-Mine' } },
    { name, properties: { action: 'removed', type: effects.dfnNoiseRemoval } },
  ])
  removeClient()
})

// Any number works. `npm run check` fails here when the compiler no longer refuses one of these lines.
test('only the compiler knows the unit of a time', () => {
  const model = open()
  const [seconds, time, length]: [Seconds, EditTime, EditLength] = [1, 2, 3]
  // @ts-expect-error edit units are wanted
  model.rippleDelete(0, seconds)
  // @ts-expect-error the end is wanted
  model.rippleDelete(time, length)
  // @ts-expect-error the engine's own wants the length
  model.csProject.rippleDelete(length, time)
  // @ts-expect-error seconds are wanted
  model.editIndex(time)
  model.rippleDelete(time, time + length)
  expect(model.duration).toBe(8)
})
