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
  await item('Word Count').hover()
  await expect.poll(openMenus).toEqual(['Edit', 'Word Count'])
  await item('Word Count').click()
  expect(await openMenus()).toEqual(['Edit', 'Word Count'])
})

test('a choice that is not available does nothing', async () => {
  await tab('Edit').click()
  await item('Undo').click({ force: true })
  expect(await openMenus()).toEqual(['Edit'])
})

test('shortcuts leave the keys to the text fields that need them', async () => {
  const { page } = application
  await page.evaluate(() => {
    document.body.insertAdjacentHTML(
      'beforeend',
      '<div id="fields" style="position: fixed"><textarea></textarea><p class="hotkey-boundary"><input></p></div>',
    )
  })
  const type = async (field: string, key: string) => {
    await page.locator(`#fields ${field}`).fill('ab')
    await page.keyboard.press(key)
    return page.locator(`#fields ${field}`).inputValue()
  }
  // Space plays and pauses, except where the field keeps all keys.
  expect(await type('textarea', 'Space')).toBe('ab')
  expect(await type('input', 'Space')).toBe('ab ')
  expect(await type('textarea', 'Backspace')).toBe('a')
  await page.evaluate(() => document.querySelector('#fields')?.remove())
})
