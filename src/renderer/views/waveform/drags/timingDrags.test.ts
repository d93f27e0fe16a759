import { describe, expect, test } from 'vitest'
import { describeDocument, readSound } from '../../../model/project/testing/openWorkspace'
import { show, units } from '../../../model/transcript/testing/speech'
import { openTestWaveform } from '../testing/openTestWaveform'
import { pressSelectedWords, pressWordBoundary } from './timingDrags'

describe('dragging the selected words', () => {
  const speech = 'one 1 two 1 _ 1 three 1 four 4'

  test.each([
    ['between words', [1, 2], 'one 0-1, _ 1-1.5, two 1.5-2.5, _ 2.5-3.5, three 3.5-4.5', [1.5, 2.5]],
    ['after a pause', [3, 4], 'one 0-1, two 1-2, _ 2-3.5, three 3.5-4.5', [3.5, 4.5]],
    ['before a pause', [2, 4], 'one 0-1, two 1-2, _ 2-3.5, three 3.5-4.5', [2, 4.5]],
    [
      'inside a word',
      [0.5, 1],
      'one 0-0.5, _ 0.5-1, one 1-1.5, two 1.5-2.5, _ 2.5-3.5, three 3.5-4.5',
      [1, 1.5],
    ],
  ])('puts silence in %s as one undo step', async (_name, [start, end], words, selected) => {
    const test = await openTestWaveform(speech)
    const { project } = test
    const before = describeDocument(project)
    test.dragThrough(pressSelectedWords(test.view, 100, test.selectSeconds(start, end)), 120, 300, 90, 150)
    expect(test.words()).toBe(`${words}, four 4.5-8.5`)
    expect(test.selected()).toEqual(selected)
    expect(new Set(project.transcript.items.map(({ id }) => id)).size).toBe(project.transcript.length)
    expect(project.audioModel.undoCount).toBe(1)
    test.send('undo')
    expect(describeDocument(project)).toEqual(before)
    expect(test.selected()).toEqual([start, end])
  })

  test('a scene moves with its first word, but the first one stays at the start', async () => {
    const test = await openTestWaveform('one 1 two 1', '_ 1 three 1')
    test.dragThrough(pressSelectedWords(test.view, 250, test.selectSeconds(2, 4)), 300)
    test.dragThrough(pressSelectedWords(test.view, 100, test.selectSeconds(0, 1)), 150, 200)
    expect(test.text).toBe('… one two … # … three')
    const { sectionsModel } = test.project.transcriptModel
    expect(sectionsModel.getParagraphTimes().map(time => time / test.project.editRate)).toEqual([0, 3.5])
  })

  test.each(['coming back', 'clearing the selection'])(
    '%s leaves no trace, with a full history too',
    async way => {
      const test = await openTestWaveform(speech)
      const { project } = test
      for (let step = 0; step < 501; step++) project.setOutputDb(-step / 100)
      if (way === 'coming back') project.undo()
      const read = async () => {
        const { undoCount, redoCount } = project.audioModel
        const sound = Buffer.from((await readSound(project)).buffer).toString('base64')
        return [describeDocument(project), undoCount, redoCount, project.getOutputDb(), sound]
      }
      const before = await read()
      const drag = pressSelectedWords(test.view, 100, test.selectSeconds(0.5, 2))
      drag.move({ x: 200, y: 0 })
      expect(test.view.picture.getState().growingSilenceId).toBe(project.transcript.items[1].id)
      if (way !== 'coming back') await project.selectionManager.clearSelection()
      test.dragThrough(drag, way === 'coming back' ? 95 : 300)
      expect(await read()).toEqual(before)
      expect(test.selected()).toEqual([0.5, 2])
      const decibels = project.getOutputDb()
      project.undo()
      expect(project.getOutputDb()).toBeCloseTo(decibels + 0.01, 5)
    },
  )

  test('a click changes nothing, and an edit by key during a drag is kept', async () => {
    const test = await openTestWaveform(speech)
    test.dragThrough(pressSelectedWords(test.view, 100, test.selectSeconds(1, 2)), 100.5)
    expect(test.project.isDirty()).toBe(false)

    const drag = pressSelectedWords(test.view, 100, test.selectSeconds(1, 2))
    drag.move({ x: 200, y: 0 })
    await test.editor.editing.deleteSelection()
    test.dragThrough(drag, 400)
    expect(test.words()).toBe('one 0-1, _ 1-2, _ 2-3, three 3-4, four 4-8')
    expect(test.project.audioModel.batchUpdateInProgress).toBe(false)
  })
})

describe("dragging a word's boundary", () => {
  const speech = 'one 1 two 1 three 1 four 1 five 1'
  const untouched = 'one 0-1, two 1-2, three 2-3, four 3-4, five 4-5'

  test.each([
    ['its start', [110, 60], 'one 0-0.5, two 0.5-2, three 2-3, four 3-4, five 4-5'],
    ['its start inwards', [110, 160], 'one 0-1.5, two 1.5-2, three 2-3, four 3-4, five 4-5'],
    ['its end inwards', [190, 140], 'one 0-1, two 1-1.5, three 1.5-3, four 3-4, five 4-5'],
    ['its end over a whole word', [190, 440, 340], 'one 0-1, two 1-3.5, four 3.5-4, five 4-5'],
    [
      'never to 500 samples or past the other end',
      [190, 92, 91, 20],
      'one 0-1, two 1-1.02, three 1.02-3, four 3-4, five 4-5',
    ],
  ])('moves %s, in the project only on release', async (_name, [from, ...places], words) => {
    const test = await openTestWaveform(speech)
    test.select('two')
    const drag = pressWordBoundary(test.view, from)!
    for (const x of places) drag.move({ x, y: 0 })
    expect(show(test.view.picture.getState().items).join(', ')).toBe(words)
    expect(test.words()).toBe(untouched)
    drag.end(null)
    expect(test.words()).toBe(words)
    expect(test.editor.selectionManager.isSingleItemSelected()).toBe(true)
    test.send('undo')
    expect([test.words(), test.project.canUndo]).toEqual([untouched, false])
  })

  test('on the last word moves its start, wherever its one handle is held', async () => {
    const test = await openTestWaveform(speech)
    test.select('five')
    test.dragThrough(pressWordBoundary(test.view, 490), 440)
    expect(test.words()).toBe('one 0-1, two 1-2, three 2-3, four 3-3.5, five 3.5-5')
  })

  test.each([
    ['moves with its first word', 'three', [210, 160], 'one two # three four', 1.5],
    ['moves when the word before takes some of its time', 'two', [190, 240], 'one two # three four', 2.5],
    ['stays at the start when its first word is gone', 'two', [110, 10], 'two # three four', 2],
    ['ends with its first word otherwise', 'two', [190, 340], 'one two four', 0],
  ])('a scene %s', async (_name, word, [from, to], text, lastStart) => {
    const test = await openTestWaveform('one 1 two 1', 'three 1 four 1')
    test.select(word)
    test.dragThrough(pressWordBoundary(test.view, from), to)
    const { sectionsModel } = test.project.transcriptModel
    expect([test.text, sectionsModel.getSectionTimes().at(-1)]).toEqual([text, units(lastStart)])
    expect(sectionsModel.getParagraphTimes()).toEqual(sectionsModel.getSectionTimes())
  })

  test('commits nothing after coming back, or once the selection is cleared', async () => {
    const test = await openTestWaveform(speech)
    test.select('two')
    test.dragThrough(pressWordBoundary(test.view, 190), 250, 190)
    const drag = pressWordBoundary(test.view, 190)!
    drag.move({ x: 250, y: 0 })
    test.project.selectionManager.clearSelection()
    test.dragThrough(drag, 260)
    expect(test.project.isDirty()).toBe(false)
    expect(test.view.picture.getState()).toMatchObject({
      items: test.project.transcript.items,
      selection: null,
    })
  })
})
