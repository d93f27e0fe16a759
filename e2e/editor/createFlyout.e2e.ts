import { expect, test } from 'vitest'
import { openEditor } from './openEditor'
import { spoken } from './saveProject'

test('the create flyout opens for one scene, keeps its tab for the next, and closes on a press outside', async () => {
  const window = await openEditor([spoken('First scene here.'), spoken('Second scene there.')])
  const { page } = window
  const createButtons = page.getByTitle('Generate a script, audio, or avatar')
  const activeTab = page.getByRole('tab', { selected: true })

  await createButtons.first().click()
  expect(await activeTab.textContent()).toContain('Generate Script')
  await page.getByRole('tab', { name: 'Generate Audio' }).click()
  await window.list.getByRole('button', { name: 'Close' }).click()
  await activeTab.waitFor({ state: 'detached' })

  await createButtons.last().click()
  expect(await activeTab.textContent()).toContain('Generate Audio')
  // The keys are the flyout's while it has the focus.
  expect(await activeTab.evaluate(tab => tab === document.activeElement)).toBe(true)
  // Below the Close button the frame lets the press through.
  const close = (await window.list.getByRole('button', { name: 'Close' }).boundingBox())!
  await page.mouse.click(close.x + 20, close.y + close.height + 60)
  await activeTab.waitFor({ state: 'detached' })
})
