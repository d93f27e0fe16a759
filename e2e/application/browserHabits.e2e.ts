import type { Frame, Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { hasXdotool } from '../../src/shell/testing/machine'
import { chooseFromMenu } from './chooseFromMenu'
import { waitForDialog } from './dialogs'
import { dropLink } from './dropFile'
import { shareApplication } from './startApplication'

/** What the browser around a page does when the page lets it. */
const habits = {
  back: ['click 8', 'key XF86Back', 'key alt+Left'],
  reload: ['key F5', 'key XF86Reload'],
  zoom: ['key ctrl+plus'],
  print: ['key ctrl+p'],
  find: ['key ctrl+g', 'key F3'],
  tools: ['key ctrl+shift+c', 'key F7', 'key F12'],
  paste: ['click 2'],
}

const application = shareApplication()
const act = (...action: string[]) => application.desktop.xdotool(...action.join(' ').split(' '))

async function openFileDialog() {
  await application.page.keyboard.press('Control+Shift+S')
  return waitForDialog(application.page, 'Save')
}

async function openHelpPage() {
  const { page } = application
  await chooseFromMenu(page, 'Help', "What's New in Kelvista Verbolo")
  // Until then the window keeps the keys.
  await page.locator('iframe:not([inert])').waitFor()
  await act('click 1')
  return page.frames().at(-1)!
}

async function closeAll() {
  const { page } = application
  await act('key Escape')
  await expect
    .poll(async () => page.context().pages().length + (await page.locator('iframe').count()))
    .toBe(1)
}

test.runIf(hasXdotool).each([
  ['the window', async () => application.page],
  ['a file dialog', openFileDialog],
  ['an embedded page', openHelpPage],
])('the browser around %s keeps its habits to itself', async (_, open) => {
  // All three lie there.
  await act('mousemove 800 500')
  const place: Page | Frame = await open()
  await place.evaluate(() => {
    const heard: Record<string, number> = { Pause: 0, Shift: 0, paste: 0 }
    for (const type of ['keydown', 'paste'])
      addEventListener(type, event => heard[event instanceof KeyboardEvent ? event.key : type]!++, true)
    Object.assign(window, { heard })
  })
  const read = () => place.evaluate(() => ({ ...Reflect.get(window, 'heard'), zoom: devicePixelRatio }))
  // The keyboard may still be on its way there.
  await expect.poll(() => act('key Shift_L').then(read)).not.toMatchObject({ Shift: 0 })
  const onOpened = vi.fn()
  application.page.context().on('page', onOpened)
  await dropLink('page' in place ? place.page() : place, 'http://127.0.0.1/')
  let presses = 0
  for (const [habit, actions] of Object.entries(habits)) {
    for (const action of actions) {
      // The browser's own tools would take the second key.
      await act(action, 'key Pause')
      await expect
        .poll(read, { message: `${habit}: ${action}` })
        .toMatchObject({ Pause: ++presses, paste: 0, zoom: 1 })
    }
  }
  expect(onOpened).not.toHaveBeenCalled()
  application.page.context().off('page', onOpened)
  await closeAll()
})

test.runIf(hasXdotool)('text fields keep their keys, and the middle button pastes into them', async () => {
  const dialog = await openFileDialog()
  const field = dialog.getByRole('textbox')
  const type = (keys: string) => act(`key ${keys}`).then(() => field.inputValue())
  await expect.poll(() => type('ctrl+a m')).toBe('m')

  const { x, y } = await field.evaluate(element => {
    const { left, top } = element.getBoundingClientRect()
    return { x: screenX + outerWidth - innerWidth + left, y: screenY + outerHeight - innerHeight + top }
  })
  await act(`mousemove ${x + 15} ${y + 15} click --repeat 2 1 key End click 2`)
  await expect.poll(() => field.inputValue()).toBe('mm')
  await act('key ctrl+a ctrl+x shift+Insert shift+Insert')
  await expect.poll(() => field.inputValue()).toBe('mmmm')

  const session = await dialog.context().newCDPSession(dialog)
  const hold = { type: 'rawKeyDown', modifiers: 2 } as const
  await session.send('Input.dispatchKeyEvent', { ...hold, key: 'ф', code: 'KeyA', windowsVirtualKeyCode: 65 })
  await session.send('Input.dispatchKeyEvent', { ...hold, key: 'ч', code: 'KeyX', windowsVirtualKeyCode: 88 })
  expect(await field.inputValue()).toBe('')
  await closeAll()
})
