import { describe, expect, test } from 'vitest'
import { bytesOfReading, bytesOfSilence, hasTestSpeech, readings } from '../../../engine/testing/testSpeech'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { describeDocument } from '../../model/project/testing/openWorkspace'
import { openSpeechEditor } from '../testing/openSpeechEditor'

const twoSentences = () => [
  bytesOfReading(readings.amiable),
  bytesOfSilence(2),
  bytesOfReading(readings.married),
]

describe.runIf(hasTestSpeech)('an import', { timeout: 120_000 }, () => {
  test.each([false, true])(
    'makes a scene of aligned words, in one undo step (processor: %s)',
    async usesProcessor => {
      const test = await openSpeechEditor('before 1')
      const { project } = test.editor
      channelFeatures.useNewTranscriptionProcessor = usesProcessor
      const [before, start] = [describeDocument(project), project.duration]

      expect((await test.import(test.writeSound('talk.wav', ...twoSentences()))).isOk()).toBe(true)
      expect(test.text).toMatch(/^before # .*he might even have been made.*still more respectable/i)
      expect(project.transcriptModel.sectionsModel.sections[1]).toMatchObject({
        isTranscribed: true,
        isAligned: true,
      })
      expect(test.find('respectable').start.userTime - start).toBeCloseTo(9.55, 0)
      expect(test.listCopies().filter(name => !/^\d{4}-/.test(name))).toEqual(['talk.wav'])

      const after = describeDocument(project)
      project.undo()
      expect([describeDocument(project), project.canUndo]).toEqual([before, false])
      project.redo()
      expect(describeDocument(project)).toEqual(after)
    },
  )
})
