import { expect, test } from 'vitest'
import type { SectionKeyframeData } from '../../transcript/sections/ScriptSection'
import { units } from '../../transcript/testing/speech'
import { openSpeechProject } from '../testing/openSpeechProject'

const scenes = {
  finished: { isTranscribed: true, isAligned: true, gainRatio: 2 },
  new: {},
  typed: {},
  generated: { ttsData: { config: {}, sentenceHashes: [] } },
} satisfies Record<string, SectionKeyframeData>

test.each([
  ['finished', 'finished', { isTranscribed: true, isAligned: true, gainRatio: 2 }],
  ['finished', 'new', {}],
  ['new', 'finished', {}],
  ['finished', 'typed', { isTranscribed: true, isAligned: true, gainRatio: 2 }],
  ['typed', 'finished', { isTranscribed: true, isAligned: true, gainRatio: 2 }],
  ['finished', 'generated', { isTranscribed: true, isAligned: true }],
] as const)('a %s and a %s scene become one', (first, second, expected) => {
  const { project, show } = openSpeechProject('a 1 b 1 c 1 d 1')
  const { sectionsModel } = project.transcriptModel
  const type = (kind: string, index: number) =>
    kind === 'typed'
      ? project.transcript.items.slice(index, index + 2).map(item => item.modifiedCopy({ scriptOnly: true }))
      : []
  project.update(() => {
    sectionsModel.modifySectionAtTime(0, scenes[first])
    sectionsModel.addSectionAtTime(units(2), scenes[second])
    project.transcriptModel.rippleInsert(0, [...type(first, 0), ...type(second, 2)])
  })
  const joinBy = (edit: () => void) => {
    edit()
    const joined = [show(), sectionsModel.getSectionKeyframeDataAtTime(0)]
    project.undo()
    return joined
  }
  expect(joinBy(() => project.wordEdits.joinSceneBefore(units(2)))).toEqual(['a b / c d', expected])
  expect(joinBy(() => project.audioEdits.rippleDelete(units(1), units(3)))).toEqual(['a d', expected])
})

test('scenes that join at once become what they become one by one', () => {
  const { project, show } = openSpeechProject('so 1 we 1 talk. 1 and 1 talk 1')
  const { sectionsModel } = project.transcriptModel
  const kinds = ['generated', 'finished', 'new', 'generated', 'finished'] as const
  project.update(() => {
    for (const [index, kind] of kinds.entries()) sectionsModel.addSectionAtTime(units(index), scenes[kind])
  })
  const readScenes = () => [show(), project.audioModel.csProject.sections.allData()]

  project.wordEdits.removeIntermediateSectionAndParagraphKeyframes(0, units(4.5), true)
  const joined = readScenes()
  project.undo()
  project.update(() => {
    for (const time of sectionsModel.getSectionTimes().slice(1)) {
      project.wordEdits.joinSceneBefore(time)
      sectionsModel.removeParagraphAtTime(time)
    }
  })
  expect(joined).toEqual(readScenes())
  expect(joined[0]).toBe('so we talk. and talk')
})

test('sound without words that joined a transcribed scene can part from it again', () => {
  const { project } = openSpeechProject('a 1 b 1 %NOT_TRANSCRIBED 2')
  const { sectionsModel } = project.transcriptModel
  const showStates = () => sectionsModel.sections.map(({ isTranscribed = false }) => isTranscribed)
  project.update(() => {
    sectionsModel.modifySectionAtTime(0, scenes.finished)
    sectionsModel.addSectionAtTime(units(2), scenes.new)
  })
  project.wordEdits.joinSceneBefore(units(2))
  expect(showStates()).toEqual([false])
  project.update(() => sectionsModel.splitSectionAndUpdateHash(units(2)))
  expect(showStates()).toEqual([true, false])

  project.audioEdits.rippleDelete(units(1), units(3))
  expect(showStates()).toEqual([false])
  project.audioEdits.undeletePointAtEditTime(units(1))
  expect(showStates()).toEqual([true, false])
})
