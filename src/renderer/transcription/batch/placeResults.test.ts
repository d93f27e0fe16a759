import { expect, onTestFinished, test } from 'vitest'
import { insertTextAtPosition } from '../../model/project/edits/insertTextAtPosition'
import { openWorkspace, record } from '../../model/project/testing/openWorkspace'
import { speech } from '../../model/transcript/testing/speech'
import { placeResults } from './placeResults'

/** A recorded scene of two seconds, a typed one, and a recorded one of a second. */
async function openProject() {
  const workspace = openWorkspace()
  const project = await workspace.createProject()
  onTestFinished(() => {
    project.dispose()
    workspace.dispose()
  })
  const { sectionsModel } = project.transcriptModel
  const file = await record(project, 'old 1 words 1')
  insertTextAtPosition(project, { wordIndex: 1, letterIndex: 5 }, ' Some script')
  project.update(() => sectionsModel.addSectionAtTime(project.editIndex(2)))
  await record(project, 'more 1')

  return {
    project,
    file,
    place(words: string, start: number, end: number) {
      const result = { didTranscribe: true, didAlign: true, hasTranscriptScrunch: false, start: 0 }
      const results = [{ ...result, end: end / project.editRate, transcriptItems: speech(words) }]
      return placeResults(project, results, start, end)
    },
    readScenes: () =>
      sectionsModel.sections.map(({ startTime }) => sectionsModel.getSectionTextAtTime(startTime)),
  }
}

test('new words take the place of the old ones, but not of a scene that nobody has spoken yet', async () => {
  const { project, place, readScenes } = await openProject()
  await project.updateAsync(() => place('new 2 _ 0.2 text 1', 0, project.durationEditTime))
  expect(readScenes()).toEqual(['new', 'Some script', 'text'])
})

test('sound that replaces a typed scene gets its words', async () => {
  const { project, file, place, readScenes } = await openProject()
  const { audioEdits, transcriptModel } = project
  const [, start, end] = transcriptModel.sectionsModel.getSectionTimes()
  await project.updateAsync(() => {
    audioEdits.rippleDeleteWithNoUndelete(start, end)
    audioEdits.rippleInsert(start, file, { insertAction: 'addSectionWithEmptyData' })
    return place('spoken 1 now 1', start, start + project.editIndex(2))
  })
  expect(readScenes()).toEqual(['old words', 'spoken now', 'more'])
})
