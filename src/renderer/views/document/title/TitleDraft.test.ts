import { expect, test } from 'vitest'
import { openTestEditor } from '../../../editor/testing/openTestEditor'
import { TitleDraft } from './TitleDraft'

async function typeSecondTitle(text: string) {
  const test = await openTestEditor('one 1 two 1', 'three 1 four 1', 'five 1 six 1')
  const { project } = test.editor
  const { sectionsModel } = project.transcriptModel
  const draft = new TitleDraft(project, sectionsModel.sections[1], 'Scene 2')
  draft.text = text
  const readTitles = () => sectionsModel.sections.map(section => section.sectionTitle ?? '-').join(' ')
  return { ...test, project, draft, readTitles }
}

type Typing = Awaited<ReturnType<typeof typeSecondTitle>>

test.each<[string, (typing: Typing) => unknown, string]>([
  ['nothing happens', () => {}, '- Middle -'],
  [
    'the next scene takes its start',
    ({ select }) => select('one', 'two').send('deleteSelection'),
    'Middle -',
  ],
  ['its first word goes', ({ select }) => select('three').send('deleteSelection'), '- Middle -'],
  ['a scene comes in front', ({ send }) => send('addSceneBeforeIndex', 1), '- - Middle -'],
  [
    'it is deleted',
    ({ send, project }) => send('deleteScene', project.editIndex(2), project.editIndex(4)),
    '- -',
  ],
  [
    'it is joined to the first',
    ({ project }) =>
      project.update(() => project.transcriptModel.sectionsModel.removeSectionAtTime(project.editIndex(2))),
    '- -',
  ],
])('a title goes to the scene that it was typed for; meanwhile %s', async (_what, change, titles) => {
  const typing = await typeSecondTitle(' Middle ')
  change(typing)
  typing.draft.save()
  expect(typing.readTitles()).toBe(titles)
})

test.each(['Scene 2', ' Scene 2', '  '])('"%s" is no title of its own, and no edit', async text => {
  const { draft, project, readTitles } = await typeSecondTitle(text)
  draft.save()
  expect([readTitles(), project.isDirty()]).toEqual(['- - -', false])
})

test('a title that was saved is not written again over an undo', async () => {
  const { draft, project, readTitles } = await typeSecondTitle('Middle')
  draft.save()
  project.undo()
  draft.save()
  expect([readTitles(), project.canRedo]).toEqual(['- - -', true])
})

test('a title that is given up goes, even where it was saved meanwhile', async () => {
  const { draft, readTitles } = await typeSecondTitle('Middle')
  draft.save()
  draft.text = 'Middle part'
  draft.giveUp()
  draft.save()
  expect(readTitles()).toBe('- - -')
})
