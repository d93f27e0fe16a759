import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { asWav, bytesOfReading, hasTestSpeech, readings } from '../../src/engine/testing/testSpeech'
import { standardModel } from '../../src/services/languageModel/own/ownModelFile'
import { writeEmptyModel } from '../../src/services/languageModel/testing/writeEmptyModel'
import { startToyHub } from '../../src/services/recognition/testing/toyHub'
import { createToyWhisper } from '../../src/services/recognition/testing/toyWhisper'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from './EditorWindow'

const slowly = { timeout: 90_000 }
/** All that the model can say; it varies only in length. */
const said = /^a{8,10}$/
const heard = 'aaaaaaaaaaaa'

test.runIf(hasTestSpeech)(
  'on an empty profile a script is written, rewritten and translated, and an import gets a titled scene',
  async () => {
    const desktop = await openDesktop()
    const whisper = join(desktop.home, 'whisper')
    for (const [name, bytes] of Object.entries(createToyWhisper([` ${heard}`, '.']))) {
      mkdirSync(dirname(join(whisper, name)), { recursive: true })
      writeFileSync(join(whisper, name), bytes)
    }
    const file = readFileSync(writeEmptyModel(join(desktop.home, 'empty.gguf')))
    const hub = await startToyHub({ [standardModel.file]: file })
    onTestFinished(() => void hub.close())
    const variables = {
      VERBOLO_SPEECH_MODEL: whisper,
      VERBOLO_LANGUAGE_MODEL_FILE: undefined,
      HF_ENDPOINT: hub.address,
    }
    const editor = new EditorWindow(await desktop.start({ variables }))
    const { page } = editor
    await editor.button('Account').waitFor()
    const choose = (title: string, name: string) =>
      page.getByRole('dialog', { name: title }).getByRole('button', { name, exact: true }).click()
    const openPanel = () => page.getByTitle('Generate a script, audio, or avatar').first().click()

    await openPanel()
    await page.getByPlaceholder('Enter idea here').fill('Soup')
    await editor.button('Generate Script').click()
    await choose('Download the Language Model?', 'Cancel')
    expect(hub.requestCount).toBe(0)

    await openPanel()
    await editor.button('Generate Script').click()
    await choose('Download the Language Model?', 'Download')
    await expect.poll(editor.readText, slowly).toMatch(said)
    await editor.waitForDocument()

    await editor.press('Control+Enter')
    await editor.button('Done Scripting').waitFor()
    await editor.list.getByText(said).first().click()
    await page.keyboard.type('Boil ')
    await editor.button('Done Scripting').click()
    await expect.poll(editor.readText).toContain('Boil')
    await openPanel()
    await page.getByRole('button', { name: 'Options', exact: true }).click()
    await page.getByRole('option', { name: 'Rewrite' }).click()
    await editor.button('Use Current Script').click()
    await editor.button('Generate Script').click()
    await expect.poll(editor.readText, slowly).toMatch(said)
    await editor.waitForDocument()

    await editor.press('Control+z')
    await expect.poll(editor.readText).toContain('Boil')
    await editor.button('Translate').click()
    await page.getByRole('option', { name: 'Spanish' }).click()
    await expect.poll(editor.readText, slowly).toMatch(said)
    await editor.waitForDocument()

    const recording = join(desktop.home, 'talk.wav')
    writeFileSync(recording, asWav(bytesOfReading(readings.married)))
    await editor.drop(recording)
    await choose('Import', 'Import')
    await editor.button('Continue').click()
    const readTitles = () =>
      editor.list
        .getByRole('textbox')
        .evaluateAll(fields => fields.map(field => (field as HTMLInputElement).value))
    await expect.poll(readTitles, slowly).toContainEqual(expect.stringMatching(said))
  },
)
