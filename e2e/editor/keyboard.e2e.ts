import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import {
  asWav,
  bytesOfReading,
  bytesOfSilence,
  hasTestSpeech,
  readings,
} from '../../src/engine/testing/testSpeech'
import { hasXdotool } from '../../src/shell/testing/machine'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from './EditorWindow'

test.runIf(hasXdotool && hasTestSpeech)(
  'a new user who has no mouse imports a recording, edits it, cleans its sound, saves it and exports an MP3',
  async () => {
    const desktop = await openDesktop()
    const projects = join(desktop.home, 'Documents', 'Verbolo')
    mkdirSync(projects, { recursive: true })
    writeFileSync(
      join(projects, 'talk.wav'),
      asWav(bytesOfReading(readings.married), bytesOfSilence(4), bytesOfReading(readings.youngMan)),
    )
    const application = await desktop.start({ isNewUser: true, variables: { VERBOLO_E2E_TESTS: undefined } })
    const editor = new EditorWindow(application)
    const { page } = application

    const press = (...keys: string[]) => desktop.xdotool('key', '--delay', '30', ...keys)
    const type = (text: string) => desktop.xdotool('type', '--delay', '10', text)
    const waitForWindow = (title: string) =>
      expect.poll(() => desktop.xdotool('getwindowfocus', 'getwindowname')).toContain(title)
    const dialog = (name: string) => page.getByRole('dialog', { name })
    const button = (name: string) => page.getByRole('button', { name, exact: true })
    const isFocused = (name: string) => button(name).evaluate(element => element === document.activeElement)
    async function tabTo(name: string) {
      // Whoever has to press it more often gives up.
      for (let presses = 0; presses < 10 && !(await isFocused(name)); presses++) await press('Tab')
      expect(await isFocused(name)).toBe(true)
    }

    await dialog('Getting started').waitFor()
    await press('Escape')
    await dialog('Getting started').waitFor({ state: 'detached' })
    await tabTo('Import a file…')
    await press('Return')
    await waitForWindow('Open')
    await press('t', 'Return')
    await dialog('Import').waitFor()
    await press('Return')
    await dialog('Set Default Language').waitFor()
    await press('Return')
    await editor.word('respectable').waitFor()
    await editor.waitForDocument()

    const clock = page.locator('.t-timer-text-big')
    await press('space')
    await expect.poll(() => clock.textContent()).not.toBe('00:00:00')
    await press('space', 'ctrl+Up', 'Right', 'Right', 'shift+Right')
    await expect.poll(editor.readSelection).toBe('he married')
    await press('Delete')
    await expect.poll(editor.readText).toMatch(/^Had a more/)
    await press('ctrl+z')
    await expect.poll(editor.readText).toMatch(/^Had he married a more/)

    const readEnd = async () => {
      await press('ctrl+Down')
      return clock.textContent()
    }
    await expect.poll(readEnd).toBe('00:00:13')
    await tabTo('0 Suggested Edits')
    await press('Return')
    await page.getByRole('option', { name: 'Shorten Pauses...' }).waitFor()
    await press('Down', 'Down', 'Return')
    await dialog('Shorten All Pauses').waitFor()
    await press('Return')
    await expect.poll(readEnd).toBe('00:00:10')
    await editor.waitForDocument()

    await press('ctrl+Up', 'Right', 'Right', 'shift+Right', 'ctrl+Return')
    await button('Done Scripting').waitFor()
    await type('she wed')
    await press('ctrl+Return')
    await expect.poll(editor.readText).toMatch(/^Had she wed a more/)
    await press('alt+t')
    await expect.poll(editor.readText).toContain(' # ')

    await press('ctrl+4')
    await tabTo('Add effect')
    await press('Return')
    await tabTo('Remove Noise')
    await press('Return')
    await button('Remove Effect').waitFor()
    await tabTo('FX')
    await press('Return')
    await page.getByRole('option', { name: 'Save Effect Chain' }).waitFor()
    await press('s', 'Return')
    await dialog('New Effect Chain Preset').waitFor()
    await type('Clean')
    await press('Return')
    await dialog('New Effect Chain Preset').waitFor({ state: 'detached' })
    await tabTo('FX')

    await press('ctrl+s')
    await waitForWindow('Save')
    await press('ctrl+a')
    await type('Talk')
    await press('Return')
    await waitForWindow('Talk')
    await editor.waitForDocument()

    await press('ctrl+e')
    await dialog('Export').waitFor()
    await tabTo('File Format:')
    await press('space', 'm', 'Return', 'Return')
    await waitForWindow('Save')
    await press('ctrl+a')
    await type(join(desktop.home, 'talk'))
    await press('Return')
    await page.getByText('Exported talk as .mp3').waitFor()
    expect(readFileSync(join(desktop.home, 'talk.mp3')).subarray(0, 3).toString()).toBe('ID3')
  },
)
