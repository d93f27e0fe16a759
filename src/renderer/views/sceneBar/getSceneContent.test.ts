import { expect, test } from 'vitest'
import { openTestEditor } from '../../editor/testing/openTestEditor'
import { getSceneContent } from './getSceneContent'

test('tells recorded, generated, silenced and empty scenes apart', async () => {
  const test = await openTestEditor('recorded 1', 'generated 1', 'silenced 1')
  const { project, editing } = test.editor
  const { sectionsModel } = project.transcriptModel
  const ttsData = { config: {}, sentenceHashes: [] }
  project.update(() => sectionsModel.modifySectionData(project.editIndex(1), 'ttsData', ttsData))
  test.select('silenced')
  editing.silenceSelection()
  test.send('addSceneAtIndex', 3)
  const contents = sectionsModel.sections.map(section => getSceneContent(sectionsModel, section))
  expect(contents).toEqual(['userAudio', 'aiVoice', 'scriptOnly', 'empty'])
})
