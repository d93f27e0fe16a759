import { expect, test } from 'vitest'
import { calls, refuses } from '../../../services/languageModel/testing/ScriptedModel'
import { openModelEditor } from '../testing/openModelEditor'

const finds = (...sections: unknown[][]) => ({
  sections: sections.map(([firstSentence, title]) => ({ firstSentence, title })),
})

async function open() {
  const page = await openModelEditor('Intro', 'um so cats purr . dogs bark , loudly . fish swim')
  const split = () => page.send('applySmartScenesForLastSection').editor.languageWork.whenEnded()
  return Object.assign(page, { split })
}

test('the last scene becomes titled scenes in one undo step', async () => {
  const page = await open()
  const before = page.describe()
  const sections = [
    ['Fish swim.', 'Fish'],
    ['Cats purr!', ' Cats\n'],
    ['Cows moo.', 'Cows'],
    ['Dogs bark loudly', 'Dogs'],
  ]
  page.model.answer(calls(finds(...sections)))
  await page.split()
  expect(page.model.requests[0].messages[1].content).toBe('um so cats purr. dogs bark, loudly. fish swim')
  expect(page.text).toBe('Intro # Um so cats purr . # Dogs bark , loudly . # Fish swim')
  expect(page.sectionsModel.sections.map(scene => scene.sectionTitle)).toEqual([
    undefined,
    'Cats',
    'Dogs',
    'Fish',
  ])
  page.project.undo()
  expect(page.describe()).toEqual(before)
})

test('a refusal and answers of the wrong kind change nothing', async () => {
  const page = await open()
  for (const reply of [refuses(500), calls(finds(['dogs bark', [5]])), calls(finds(['', 'Nothing']))]) {
    page.model.answer(reply)
    await page.split()
  }
  expect(page.project.isDirty()).toBe(false)
})
