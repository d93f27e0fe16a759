import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest'
import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { connectProject } from '../../stores/connectProject'
import { openSpeechProject } from './testing/openSpeechProject'

let shim: ReturnType<typeof installNodeTestShim>
beforeEach(() => {
  shim = installNodeTestShim()
})
afterEach(() => shim.dispose())

const talk = 'hello 1 _ 1 world 1 , 1 this 1 is 1 a 1 test 1'

test.each([
  [talk, '', '', 'hello world this is a'],
  [talk, '/media/My Talk.wav', '', 'My Talk - hello world this is a'],
  ['extraordinarily 1 incomprehensibilities 1 so 1', '/a/My Talk.wav', '', 'My Talk - extraordinarily'],
  [talk, '/media/My Talk.wav', 'Clip 01.mp4', 'Clip 01'],
  ['', `/media/${'a'.repeat(39)}🎙.wav`, '', 'a'.repeat(39)],
  ['', '', '', ''],
])(
  'a project is named after its words, its file or the film it belongs to',
  (words, source, original, name) => {
    const { project } = openSpeechProject(words)
    project.projectTitleUpdater.originalSourceFile = source
    project.metadata.setMeta('kvbOriginalName', original)
    project.projectTitleUpdater.updateProjectName()
    expect(project.name).toBe(name)
  },
)

test('the window’s title tells what is saved, and changes only with the project', async () => {
  const { project, find } = openSpeechProject('hello 1')
  connectProject(project)
  const titles: unknown[] = []
  const handler = registerHandler('updateWindowTitle', (_event, ...title: unknown[]) => titles.push(title))
  onTestFinished(() => unregisterHandler('updateWindowTitle', handler))
  const update = () => project.projectTitleUpdater.updateProjectNameAndTitle()
  update()
  update()
  project.setOutputDirectory('/talks/First')
  update()
  project.wordEdits.replaceWordText(find('hello'), 'bye')
  update()
  project.name = ''
  update()
  await expect
    .poll(() => titles)
    .toEqual([
      ['', 'hello - Unsaved', false],
      ['/talks/First/First.verbolo', 'First', false],
      ['/talks/First/First.verbolo', 'First - Edited', true],
      ['/talks/First/First.verbolo', 'Untitled', true],
    ])
})
