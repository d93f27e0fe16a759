import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { hasXdotool } from '../../src/shell/testing/machine'
import type { StartOptions } from '../application/Desktop'
import type { EditorWindow } from './EditorWindow'
import { openEditor } from './openEditor'
import { spoken } from './saveProject'

// Real keys: those of the browser's driver would skip the menus, the window and its neighbours.
async function openForTyping(options?: StartOptions) {
  const window = await openEditor([spoken('He had married'), spoken('a more amiable woman')], options)
  const { desktop } = window.application
  return Object.assign(window, {
    keys: (...keys: string[]) => desktop.xdotool('key', '--delay', '30', ...keys),
    type: (text: string) => desktop.xdotool('type', '--delay', '10', text),
  })
}

type TypingWindow = Awaited<ReturnType<typeof openForTyping>>

async function pressTwice({ page }: EditorWindow, name: string) {
  const button = page.getByRole('button', { name })
  await button.click()
  await button.click()
}

const operations: Record<string, (window: TypingWindow) => Promise<unknown>> = {
  'a scene’s menu': async window => {
    await window.button('Menu of scene 1').click()
    await window.keys('Escape')
    await window.page.getByRole('option').first().waitFor({ state: 'detached' })
  },
  'the same menu, closed with the mouse': window => pressTwice(window, 'Menu of scene 1'),
  'a switch': window => pressTwice(window, 'help tooltips'),
  'a panel’s fader': async ({ page }) => {
    await page.getByRole('button', { name: 'Toggle Properties Panel' }).click()
    await page.getByRole('slider', { name: 'Output gain' }).click()
  },
  'a panel’s field, and then a button': async ({ page, type }) => {
    await page.getByRole('spinbutton', { name: 'Output gain' }).click()
    await type('1')
    await page.getByRole('button', { name: 'Toggle Properties Panel' }).click()
  },
  'a dialog': async ({ page, keys }) => {
    await page.getByText('Help', { exact: true }).click()
    await page.getByText('About Verbolo').click()
    await page.getByRole('dialog').waitFor()
    await keys('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  },
  'Tab, which leads to a button': ({ keys }) => keys('Tab'),
  'a save': ({ keys }) => keys('ctrl+s'),
}

test.runIf(hasXdotool)(
  'while a script is written, typed text goes into it whatever was operated before',
  async () => {
    const window = await openForTyping()
    await window.word('woman').dblclick()
    await window.button('Done Scripting').waitFor()
    await window.press('End')
    await window.type(' ')
    let text = 'He had married # a more amiable woman '
    for (const [name, operate] of Object.entries(operations)) {
      await operate(window)
      await window.type('and he does ')
      text += 'and he does '
      await expect.poll(window.readText, { message: `after ${name}` }).toBe(text)
    }
  },
)

test.runIf(hasXdotool)(
  'a title is typed on after a save, a dialog and a question, and undone by itself',
  async () => {
    const window = await openForTyping({ variables: { VERBOLO_E2E_TESTS: undefined } })
    const { page, application, keys, type, file } = window
    const { desktop } = application
    const title = (scene: number) => page.getByLabel(`Title of scene ${scene}`)
    const waitForTitles = (...titles: string[]) =>
      expect.poll(async () => [await title(1).inputValue(), await title(2).inputValue()]).toEqual(titles)
    const waitForWindow = (name: string) =>
      expect.poll(() => desktop.xdotool('getwindowfocus', 'getwindowname')).toContain(name)

    await title(1).click()
    await type('Intro')
    await title(2).click()
    await type('Outro')
    await keys('ctrl+z', 'ctrl+z')
    await waitForTitles('Intro', 'Scene 2')

    await type('One')
    await keys('ctrl+s')
    await type(' two')
    await waitForTitles('Intro', 'One two')
    await expect.poll(() => readFileSync(file, 'utf8')).toContain('One')

    await keys('alt+h', 'Up', 'Up', 'Up', 'Return')
    await page.getByRole('dialog').waitFor()
    await page.keyboard.down('Enter')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    // Still held down, it would end the title.
    await page.keyboard.down('Enter')
    await page.keyboard.up('Enter')
    await type(' three')
    await waitForTitles('Intro', 'One two three')

    // The driver makes the page believe that it always has the keyboard, but the question takes that.
    const driver = await page.context().newCDPSession(page)
    await driver.send('Emulation.setFocusEmulationEnabled', { enabled: false })
    await keys('alt+F4')
    await waitForWindow('Confirm Close')
    await keys('Escape')
    await waitForWindow('Talk')
    await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(true)
    await type(' four')
    await waitForTitles('Intro', 'One two three four')
    await keys('alt+F4')
    await waitForWindow('Confirm Close')
    await keys('Return')
    await application.ended
    expect(readFileSync(file, 'utf8')).toContain('One two three four')
  },
)
