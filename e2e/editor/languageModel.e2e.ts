import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { asWav, bytesOfReading, hasTestSpeech, readings } from '../../src/engine/testing/testSpeech'
import {
  calls,
  refuses,
  ScriptedModel,
  translates,
} from '../../src/services/languageModel/testing/ScriptedModel'
import { chooseFromMenu } from '../application/chooseFromMenu'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from './EditorWindow'

/** The model is named as a person does it, in the environment file. */
async function openWithModel() {
  const [desktop, model] = [await openDesktop(), await ScriptedModel.start()]
  const folder = join(desktop.home, '.config', 'verbolo')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'key'), 'very-secret', { mode: 0o600 })
  const variables = { ...model.variables, VERBOLO_LANGUAGE_MODEL_KEY_FILE: '~/.config/verbolo/key' }
  const lines = Object.entries(variables).map(([name, value]) => `${name}=${value}\n`)
  writeFileSync(join(folder, '.env'), lines.join(''))
  const editor = new EditorWindow(await desktop.start())
  await editor.button('Account').waitFor()
  const dialog = (name: string) => editor.page.getByRole('dialog', { name })
  const choose = (title: string, name: string) =>
    dialog(title).getByRole('button', { name, exact: true }).click()
  async function cancelHalfWay(progress: string) {
    await expect.poll(() => model.openCount).toBe(1)
    await choose(progress, 'Cancel')
    await expect.poll(() => model.openCount).toBe(0)
    await editor.waitForDocument()
  }
  return { desktop, model, editor, page: editor.page, dialog, choose, cancelHalfWay }
}

test('an idea becomes a scene of paragraphs, which is translated; a cancel or a refusal leaves it whole', async () => {
  const { model, editor, page, dialog, choose, cancelHalfWay } = await openWithModel()
  async function generate(idea: string) {
    await page.getByTitle('Generate a script, audio, or avatar').click()
    await page.getByPlaceholder('Enter idea here').fill(idea)
    await editor.button('Generate Script').click()
  }
  const paragraphs = ['Boil water.', 'Add salt.'].map(section_content => ({ section_content }))
  const script = 'Boil water . Add salt .'
  model.answer(calls({ generated_sections: paragraphs }))
  await generate('Soup')
  await expect.poll(editor.readText).toBe(script)
  await editor.waitForDocument()
  const [first, second] = await Promise.all(['Boil', 'Add'].map(word => editor.word(word).boundingBox()))
  expect(second!.y).toBeGreaterThan(first!.y + first!.height)

  model.answer('hang')
  await generate('Bread')
  await choose('Generate Script', 'Overwrite')
  await dialog('Generating script...').waitFor()
  await chooseFromMenu(page, 'File', 'Export', 'Export Captions…')
  expect(await page.getByRole('dialog').count()).toBe(1)
  // It opens when the progress has gone.
  await Promise.all([choose('Export Captions', 'Cancel'), cancelHalfWay('Generating script...')])
  model.answer(refuses(401, { message: 'very-secret is wrong' }))
  await generate('Cake')
  await choose('Generate Script', 'Overwrite')
  await choose('Generation Failed', 'Cancel')
  await editor.waitForDocument()
  expect(await editor.readText()).toBe(script)
  expect(model.requests[0].headers.authorization).toBe('Bearer very-secret')
  expect(editor.application.readOutput()).not.toContain('very-secret')

  model.answer(translates(sentence => (sentence.startsWith('Boil') ? 'Hierve agua.' : 'Añade sal.')))
  await editor.button('Translate').click()
  await page.getByRole('option', { name: 'Spanish' }).click()
  await expect.poll(editor.readText).toBe('Hierve agua . Añade sal .')
  await editor.waitForDocument()
  await editor.press('Control+z')
  await expect.poll(editor.readText).toBe(script)
  await editor.press('Control+z')
  await expect.poll(editor.readText).not.toMatch(/\w/)
})

test.runIf(hasTestSpeech)('an import becomes titled scenes; cancelled or refused, it stays one', async () => {
  const { desktop, model, editor, page, dialog, choose, cancelHalfWay } = await openWithModel()
  const readScenes = async () => (await editor.readText()).toLowerCase().split(' # ')
  async function importRecording(name: keyof typeof readings) {
    const recording = join(desktop.home, `${name}.wav`)
    writeFileSync(recording, asWav(bytesOfReading(readings[name])))
    await editor.drop(recording)
    await page.getByRole('dialog').getByRole('button', { name: 'Import', exact: true }).click()
  }
  const titles = ['<b>Marriage</b>', 'Respect']
  model.answer(({ messages }) => {
    const quotes = [messages[1].content.slice(0, 12), 'Still more respectable.']
    return calls({
      sections: quotes.map((firstSentence, index) => ({ firstSentence, title: titles[index] })),
    })
  })
  await importRecording('married')
  await editor.button('Continue').click()
  const readTitles = () =>
    editor.list
      .getByRole('textbox')
      .evaluateAll(fields => fields.map(field => (field as HTMLInputElement).value))
  await expect.poll(readTitles).toEqual(titles)
  await editor.waitForDocument()
  const scenes = await readScenes()
  expect(scenes[1]).toMatch(/^still more respectable/)
  const whole = scenes.join(' ')
  await editor.press('Control+z')
  await expect.poll(readScenes).toEqual([whole])

  model.answer('hang')
  await importRecording('youngMan')
  await chooseFromMenu(page, 'File', 'Export', 'Export Captions…')
  await dialog('Finding Smart Scenes...').waitFor()
  // It doesn't open between two steps of the import, beneath the progress of the second.
  expect(await page.getByRole('dialog').count()).toBe(1)
  await Promise.all([choose('Export Captions', 'Cancel'), cancelHalfWay('Finding Smart Scenes...')])
  model.answer(refuses(500))
  await importRecording('amiable')
  await editor.application.waitForOutput('answered with status 500')
  await editor.waitForDocument()
  expect(await readScenes()).toEqual([
    whole,
    expect.stringContaining('young man'),
    expect.stringContaining('been made'),
  ])

  // Nor does it between a translation and the question that follows.
  const opened = Promise.withResolvers<void>()
  model.answer(request => opened.promise.then(() => translates(text => text)(request)))
  await editor.button('Translate').click()
  await page.getByRole('option', { name: 'Spanish' }).click()
  await choose('Save a Copy Before Translating', 'Translate')
  const progress = dialog('Translating...')
  await progress.waitFor()
  await chooseFromMenu(page, 'File', 'Export', 'Export Captions…')
  opened.resolve()
  await dialog('Generate Audio').waitFor()
  await progress.waitFor({ state: 'detached' })
  expect(await page.getByRole('dialog').count()).toBe(1)
  await choose('Generate Audio', 'No')
  await choose('Export Captions', 'Cancel')
})
