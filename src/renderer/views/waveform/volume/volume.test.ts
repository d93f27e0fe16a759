/*
 * Checks the volume axis, the drags on the line and its keyframes, the menu's edits and the shape
 * that gets drawn. Most cases open a waveform with two words of four seconds, act on it through a
 * drag or a command, and compare the model's whole line, written as text in decibels. Comparing
 * all of it also shows that nothing outside the selection has changed.
 */
import { expect, test } from 'vitest'
import { dbToLevel, levelToDb } from '../../../foundation/media/levels'
import { units } from '../../../model/transcript/testing/speech'
import type { Drag } from '../../controls/pointerDrag'
import { openTestWaveform } from '../testing/openTestWaveform'
import { pressKeyframe, pressVolumeLine, type VolumeEditor } from './volumeDrags'
import { createScale } from './volumeScale'
import { getVolumeShape } from './volumeShape'

/** With the seconds from 1 to 5 selected, unless others are named. The pointer's y is the decibels themselves. */
async function openVolume(start = 1, end = 5) {
  const test = await openTestWaveform('one 4 two 4')
  const { project, view } = test
  const { volumeModel } = project
  const volumeEditor: VolumeEditor = {
    project,
    calculator: view.calculator,
    selection: test.selectSeconds(start, end),
    scale: createScale(volumeModel),
    // Leaves the axis out of it: a move to y -6 means -6 dB, whatever the panel's height.
    getDecibels: y => y,
  }
  return Object.assign(test, {
    volumeEditor,
    /** "second: arriving leaving", in decibels. */
    line: () =>
      volumeModel.volumeTimes().map(time => {
        const { left, right } = volumeModel.getVolumeAtTime(time)
        // Rounded, because levels and edit units don't turn back into exact decibels and seconds.
        return `${Number((time / units(1)).toFixed(3))}: ${[left, right].map(level => Math.round(levelToDb(level) * 100) / 100).join(' ')}`
      }),
  })
}

function dragThrough(drag: Drag, ...places: [x: number, y: number][]): void {
  // Every place is passed on, so a case can check that passing through one leaves no trace.
  for (const [x, y] of places) drag.move({ x, y })
  drag.end(null)
}

/**
 * The grip of a keyframe that is no step: it moves in time and takes both levels along.
 */
const plain = { time: true, left: true, right: true }

test('the axis draws by 99, reads by 100, and stretches to the loudest keyframe', () => {
  const scaleUpTo = (left: number) =>
    createScale({ volumeTimes: () => [0], getVolumeAtTime: () => ({ left, right: 1 }) })
  const usual = scaleUpTo(1)
  // The axis spans 12 to -60 dB, with 0 dB at 3/17 of the way down: 17.47 of 99 when drawn, 17.65
  // of 100 when read.
  expect([0, 1, 100].map(usual.getYCoordinateFromLevel)).toEqual([99, expect.closeTo(17.47), 0])
  expect([-5, 300 / 17, 120].map(usual.getDbFromYCoordinate)).toEqual([12, expect.closeTo(0), -60])
  // With a keyframe at 18 dB the top reads 18, and the place that was 0 dB now reads 5.
  expect([0, 300 / 17].map(scaleUpTo(dbToLevel(18)).getDbFromYCoordinate)).toEqual([
    expect.closeTo(18),
    expect.closeTo(5),
  ])
})

test.each([
  ['a tremble changes nothing', [0.1, -0.05], ['0: 0 0']],
  ['counts from the press', [-3, -20, -6], ['0: 0 0', '1: 0 -6', '5: -6 0']],
  ['follows a quick return', [-20, -0.05], ['0: 0 0', '1: 0 -0.05', '5: -0.05 0']],
  ['leaves no step when it ends where it began', [-20, 0], ['0: 0 0']],
  ['stops at the top of the axis', [30], ['0: 0 0', '1: 0 12', '5: 12 0']],
])('dragging the line: %s', async (_name, places, line) => {
  const test = await openVolume()
  // Pressed at 0 dB, so each place is also the change. The last one counts, not the sum: -3, -20,
  // -6 ends at -6.
  dragThrough(pressVolumeLine(test.volumeEditor, 0), ...places.map((y): [number, number] => [0, y]))
  expect(test.line()).toEqual(line)
  // However many moves a drag has, it is one step to undo, and none if the line ends unchanged.
  expect(test.project.audioModel.undoCount).toBe(line.length > 1 ? 1 : 0)
})

test('a dragged keyframe leaves all outside the selection as it was, and joins a neighbour as a step', async () => {
  const test = await openVolume()
  test.send('addVolumeKeyframeConfirmed', units(3))
  // A second is 100 pixels, so x 400 is second 4. Keyframes at 1 and 5 hold the 0 dB at the
  // selection's edges.
  dragThrough(pressKeyframe(test.volumeEditor, units(3), plain), [350, -3], [400, -12])
  const dipped = ['0: 0 0', '1: 0 0', '4: -12 -12', '5: 0 0']
  expect(test.line()).toEqual(dipped)
  // Second 7 lies beyond the selection, so the keyframe stops at 5 and becomes the arriving side
  // of the one there.
  dragThrough(pressKeyframe(test.volumeEditor, units(4), plain), [700, -9])
  expect(test.line()).toEqual(['0: 0 0', '1: 0 0', '5: -9 0'])
  test.send('undo')
  expect(test.line()).toEqual(dipped)
})

test('the keyframe at the very start changes its level', async () => {
  const test = await openVolume(0, 2)
  // The grip lacks time, so the 50 pixels sideways have no effect.
  dragThrough(pressKeyframe(test.volumeEditor, 0, { left: true, right: true }), [50, -6])
  expect(test.line()).toEqual(['0: -6 -6', '2: 0 0'])
})

test.each([
  ['delete-left', 1, ['0: 0 0', '1: -6 -6', '5: -6 0']],
  ['delete-right', 1, ['0: 0 0', '1: 0 0', '5: -6 0']],
  ['delete', 1, ['0: 0 0', '5: -6 0']],
  ['delete-right', 0, ['0: 0 0', '1: 0 -6', '5: -6 0']],
] as const)('the menu: %s at second %i', async (edit, second, line) => {
  const test = await openVolume()
  // Gives steps at both edges, from 0 to -6 and back. Deleting one side lets the other level stand
  // for both; deleting the whole keyframe leaves a slope from second 0.
  dragThrough(pressVolumeLine(test.volumeEditor, 0), [0, -6])
  test.send('modifyVolumeKeyframeConfirmed', units(second), edit)
  expect(test.line()).toEqual(line)
})

test('a slope that ends far outside the panel is cut without changing its course', async () => {
  const { calculator } = (await openVolume()).view
  const volumeModel = {
    // The level equals the seconds, so any point of the line can be checked by its x: level 16
    // belongs at 1600.
    getVolumeAtTime: (time: number) => ({ left: time / units(1), right: time / units(1) }),
  }
  const times = [0, units(2), units(1000)]
  const { keyframes, ranges } = getVolumeShape(
    volumeModel,
    times,
    [units(1), units(2000)],
    calculator,
    y => y,
  )
  // The keyframe at 0 lies before the selection and the one at second 1000 far out of sight, so
  // neither gets a handle.
  expect(keyframes.map(({ x }) => x)).toEqual([200])
  expect(ranges).toEqual([
    [100, 1, 200, 2],
    [200, 2, 1600, expect.closeTo(16)],
  ])
})
