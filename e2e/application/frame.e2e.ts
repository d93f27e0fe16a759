import { expect, test } from 'vitest'
import { shareApplication, startApplication } from './startApplication'

const application = shareApplication()
const button = (name: string) => application.page.getByRole('button', { name })

test('a new window offers what can be done with an empty project, and no more', async () => {
  const { page } = application
  const names = [
    'Start a recording',
    'Import a file…',
    'Show/hide scene bar',
    'Show/hide waveform',
    'Play (Space)',
  ]
  const readStates = () => Promise.all(names.map(name => button(name).isEnabled()))
  await expect.poll(readStates).toEqual([true, true, true, false, false])
  expect(await page.locator('.t-timer-text-big').textContent()).toBe('00:00:00')
})

test('the switch of the play mode turns on the mode that was last chosen', async () => {
  const { page } = application
  const choose = async (name: string) => {
    await button('Play mode options').click()
    await page.getByRole('option', { name }).click()
  }
  await choose('Play Selection and Stop')
  await button('stopAtSelectionEnd mode').click()
  await button('Toggle loop or playback mode').click()
  await button('stopAtSelectionEnd mode').waitFor()
  await choose('Loop Selection')
  await button('loopSelection mode').waitFor()
  await choose('Loop Selection')
  await button('Toggle loop or playback mode').waitFor()
})

test('the notification bar takes room only while the services are out of reach', async () => {
  const { page } = await startApplication({ variables: { VERBOLO_E2E_TESTS: undefined } })
  await page.getByRole('button', { name: 'Account' }).waitFor()
  const bar = page.getByRole('main').getByRole('status')
  const readHeight = () => bar.evaluate(element => element.clientHeight)
  expect(await readHeight()).toBe(0)
  await page.context().setOffline(true)
  await expect.poll(readHeight).toBe(39)
  expect(await bar.textContent()).toContain('You are currently offline')
  await page.context().setOffline(false)
  await expect.poll(readHeight).toBe(0)
})
