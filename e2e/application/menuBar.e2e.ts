import type { Locator } from 'playwright-core'
import { beforeEach, expect, test } from 'vitest'
import { shareApplication } from './startApplication'

const application = shareApplication()
beforeEach(() => pressOutside())

const menuBar = () => application.page.getByRole('menubar')
const tab = (name: string) => menuBar().getByText(name, { exact: true }).first()
const item = (name: string) => application.page.getByRole('menuitem', { name, exact: true })
const pressOutside = () => application.page.mouse.click(900, 600)
/** The open menu and its flyouts. */
const openMenus = () =>
  application.page.getByRole('menu').evaluateAll(menus => menus.map(menu => menu.getAttribute('aria-label')))

test('an open menu follows the pointer along the bar, a closed one waits for a click', async () => {
  await tab('Edit').hover()
  expect(await openMenus()).toEqual([])
  await tab('File').click()
  await tab('Edit').hover()
  expect(await openMenus()).toEqual(['Edit'])
  await pressOutside()
  expect(await openMenus()).toEqual([])
})

test('only the submenu that the pointer rests on opens', async () => {
  await tab('Edit').click()
  await item('Find').hover()
  await item('Normalize Volume').hover()
  await expect.poll(openMenus).toEqual(['Edit', 'Normalize Volume'])
  await item('Normalize Volume').click()
  expect(await openMenus()).toEqual(['Edit', 'Normalize Volume'])
})

test('a choice that is not available does nothing', async () => {
  await tab('Edit').click()
  await item('Undo').click({ force: true })
  expect(await openMenus()).toEqual(['Edit'])
})

test('the keyboard opens the same menus at the bar, Alt and a press don’t', async () => {
  const { keyboard, mouse } = application.page
  const shown = application.page.locator('.menu')
  const readItems = (items: Locator) =>
    items.evaluateAll(all =>
      all.map(one => [
        one.querySelector('[class*=label]')!.textContent,
        one.ariaDisabled === 'true' || one.matches('.disabled'),
      ]),
    )
  for (const name of ['File', 'Edit', 'Settings']) {
    await tab(name).click()
    const expected = await readItems(application.page.getByRole('menu').locator('> [role^=menuitem]'))
    await pressOutside()
    await keyboard.press(`Alt+${name.charAt(0)}`)
    await shown.waitFor()
    expect(await readItems(shown.locator('.item'))).toEqual(expected)
    await keyboard.press('Escape')
    expect(await shown.count()).toBe(0)
  }

  await keyboard.down('Alt')
  await mouse.click(900, 600)
  await keyboard.up('Alt')
  await keyboard.press('Alt')
  await shown.waitFor()
  await keyboard.press('Alt')
  expect(await shown.count()).toBe(0)
})

test('shortcuts leave the keys to the text fields that need them', async () => {
  const { page } = application
  await page.evaluate(() => {
    document.body.insertAdjacentHTML(
      'beforeend',
      '<div id="fields" style="position: fixed"><div></div><textarea></textarea><p class="hotkey-boundary"><input></p></div>',
    )
  })
  // A key that is taken gets no further than the document.
  const isTakenAsShortcut = (field: string, key: string, ctrlKey = false) =>
    page.locator(`#fields ${field}`).evaluate(
      (element, init) => {
        let isTaken = true
        const listening = new AbortController()
        addEventListener('keydown', () => (isTaken = false), { signal: listening.signal })
        element.dispatchEvent(new KeyboardEvent('keydown', { ...init, bubbles: true }))
        listening.abort()
        return isTaken
      },
      { key, code: /\d/.test(key) ? `Digit${key}` : key, ctrlKey },
    )
  // Ctrl+4 shows a panel, except where the field keeps all keys.
  expect(await isTakenAsShortcut('textarea', '4', true)).toBe(true)
  expect(await isTakenAsShortcut('input', '4', true)).toBe(false)
  expect(await isTakenAsShortcut('div', 'ArrowLeft')).toBe(true)
  expect(await isTakenAsShortcut('textarea', 'ArrowLeft')).toBe(false)
  await page.evaluate(() => document.querySelector('#fields')?.remove())
})
