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
