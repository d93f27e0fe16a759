import { expect, test } from 'vitest'
import { listen } from './listen'
import { openEditor } from './openEditor'
import { spoken } from './saveProject'

test('voices are filtered and heard, and an edited one is saved, speaks, is found again and deleted', async () => {
  const window = await openEditor([spoken('Good morning.')])
  const { page } = window
  const group = (name: string) => page.getByRole('region', { name })
  const entry = (title: string, name: string) => group(title).getByRole('button', { name, exact: true })
  const readNames = (title: string) =>
    group(title)
      .locator('[aria-pressed]')
      .evaluateAll(entries => entries.map(({ ariaLabel }) => ariaLabel))
  const openFlyout = () => page.getByTitle('Generate a script, audio, or avatar').click()
  const generate = page.getByRole('button', { name: 'Generate Audio', exact: true })

  await openFlyout()
  await page.getByRole('tab', { name: 'Generate Audio' }).click()
  await expect.poll(() => readNames('Premium Voices')).toEqual(['Flite rms', 'Flite slt', 'Flite awb'])
  expect(await generate.isDisabled()).toBe(true)

  // One preview at a time, and none selects its voice.
  const readHeard = await listen(page)
  await entry('Premium Voices', 'Start previewing voice Flite slt').click()
  await entry('Premium Voices', 'Stop previewing voice Flite slt').waitFor()
  await expect.poll(async () => (await readHeard()).samples.length).toBeGreaterThan(0)
  await entry('Premium Voices', 'Start previewing voice Flite rms').click()
  expect(await entry('Premium Voices', 'Start previewing voice Flite slt').count()).toBe(1)
  expect(await generate.isDisabled()).toBe(true)

  await page.getByRole('textbox', { name: 'Search' }).fill('nobody')
  await page.getByText('No Voices Found').waitFor()
  await page.getByRole('textbox', { name: 'Search' }).fill('')
  await window.button('Filter button').click()
  await page.getByText('Feminine', { exact: true }).click()
  await window.button('LANGUAGE').click()
  await page.getByRole('option', { name: 'German' }).click()
  await expect.poll(() => readNames('Default Voices')).toEqual(['eSpeak German f3'])
  await window.button('Clear All').click()
  await window.button('Filter button').locator('..').getByRole('button', { name: 'Close' }).click()

  await entry('Default Voices', 'Edit voice Flite awb').click()
  const save = window.button('Save Custom Voice')
  expect(await save.isDisabled()).toBe(true)
  await page.getByRole('textbox', { name: 'Voice name' }).fill(' Quick Scot ')
  await page.getByRole('slider', { name: 'Speed' }).fill('1.4')
  await save.click()
  expect(await entry('Custom Voices', 'Quick Scot').getAttribute('aria-pressed')).toBe('true')
  await page.getByTitle('Generate Audio Quality').click()
  await page.getByRole('option', { name: 'Ultra Quality' }).click()
  await generate.click()
  await page.getByRole('button', { name: 'Generate', exact: true }).waitFor()
  await window.waitForDocument()

  // The scene remembers its voice and its quality.
  await openFlyout()
  await group('Custom Voices').getByRole('button', { name: 'Quick Scot', pressed: true }).waitFor()
  await page.getByTitle('Generate Audio Quality').click()
  expect(await page.getByRole('option', { selected: true }).textContent()).toContain('Ultra')
  await page.getByTitle('Generate Audio Quality').click()

  await entry('Custom Voices', 'Edit voice Flite awb').click()
  expect(await page.getByRole('slider', { name: 'Speed' }).inputValue()).toBe('1.4')
  await window.button('Delete Voice').click()
  await page.getByRole('button', { name: 'Delete', exact: true }).click()
  await page.getByText('Voices you edit and save appear here').waitFor()
  expect(await generate.isDisabled()).toBe(true)
})
