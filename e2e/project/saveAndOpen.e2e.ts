import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import {
  describeDocument,
  open,
  openWorkspace,
  readSound,
  record,
  save,
  saveAs,
} from '../../src/renderer/model/project/testing/openWorkspace'

test('an edited project opens as it was saved, to the last word and sample', async () => {
  const workspace = openWorkspace()
  onTestFinished(() => workspace.dispose())
  const project = await workspace.createProject()
  const recordings = [
    await record(project, 'so 0.4 um 0.3 hello 0.5 _ 0.8 there 0.5'),
    await record(project, 'second 0.6 take 0.4 , 0.2 better 0.5'),
  ]
  const find = (text: string) => project.transcript.items.find(item => item.displayText === text)!

  const um = find('um')
  project.audioEdits.rippleDelete(um.start.editTime, um.end.editTime)
  const take = find('take')
  project.update(() => project.volumeModel.silence(take.start.editTime, take.end.editTime))
  project.setOutputDb(-3)
  await saveAs(project, join(workspace.projects, 'Talk'))
  expect(recordings.map(file => existsSync(file))).toEqual([false, false])

  const better = find('better')
  project.audioEdits.insertSilence(better.start.editTime, project.editIndex(0.25), 'before')
  await save(project)
  expect(project.isDirty()).toBe(false)
  const [document, sound] = [describeDocument(project), await readSound(project)]
  project.dispose()

  const opened = await open(join(workspace.projects, 'Talk', 'Talk.verbolo'))
  onTestFinished(() => opened.dispose())
  expect(describeDocument(opened)).toEqual(document)
  expect(Buffer.compare(Buffer.from((await readSound(opened)).buffer), Buffer.from(sound.buffer))).toBe(0)
  expect(sound.some(sample => sample !== 0)).toBe(true)
  expect(opened.isDirty()).toBe(false)
})
