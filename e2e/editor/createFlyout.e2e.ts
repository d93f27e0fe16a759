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

test('Ctrl+R records from the open recording flyout, and after the create flyout the script has the keys again', async () => {
  const window = await openEditor([spoken('First scene here.')])
  const { page } = window
  await window.button('Start recording').click()
  await window.press('Control+r')
  const question = page.getByRole('dialog', { name: 'Set Default Language' })
  await question.waitFor()
  expect(await window.button('Record at end of project').count()).toBe(0)
  await window.press('Escape')
  await question.waitFor({ state: 'detached' })

  await window.word('scene').dblclick()
  await window.button('Done Scripting').waitFor()
  await page.getByTitle('Generate a script, audio, or avatar').click()
  await page.getByRole('tab', { name: 'Generate Audio' }).waitFor()
  await window.press('Escape')
  await page.getByRole('tab', { name: 'Generate Audio' }).waitFor({ state: 'detached' })
  await page.keyboard.type('there it is')
  await expect.poll(window.readText).toContain('there it is')
})

test('the panels say why they have no voices or actors to offer', async () => {
  const { page } = await openEditor([spoken('First scene here.')])
  await page.getByTitle('Generate a script, audio, or avatar').click()
  const openRefused = async (tab: string, address: string, status: number) => {
    await page.getByRole('tab', { name: 'Generate Script' }).click()
    await page.evaluate(
      ({ address, status }) => {
        const { fetch } = globalThis
        globalThis.fetch = async (asked, options) =>
          String(asked).includes(address) ? new Response('{}', { status }) : fetch(asked, options)
      },
      { address, status },
    )
    await page.getByRole('tab', { name: tab }).click()
  }
  const group = (name: string) => page.getByRole('region', { name })

  await openRefused('Generate Audio', 'provider=elevenLabs', 503)
  await group('Premium Voices').getByText('Audio Generation Unavailable').waitFor()
  await openRefused('Generate Audio', 'provider=elevenLabs', 451)
  await group('Default Voices').getByText('Flite rms').waitFor()
  expect(await group('Premium Voices').count()).toBe(0)

  await openRefused('Generate Avatar', '/actors', 500)
  await page.getByText('An issue occurred with the service.').waitFor()
  await openRefused('Generate Avatar', '/actors', 403)
  await page.getByRole('button', { name: 'support ticket' }).waitFor()
})
