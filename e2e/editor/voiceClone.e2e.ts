import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { asWav, bytesOfSilence } from '../../src/engine/testing/testSpeech'
import { generativeAudioPaths } from '../../src/protocols/generativeAudio'
import { fakeMicrophone } from '../application/Desktop'
import { answerDialog } from '../application/dialogs'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from './EditorWindow'
import { saveProject, spoken } from './saveProject'

/** The list of voices, with cloning switched on and a microphone that hears nothing. */
async function openVoices(...args: string[]) {
  const desktop = await openDesktop()
  const microphone = join(desktop.home, 'microphone.wav')
  writeFileSync(microphone, asWav(bytesOfSilence(1)))
  const window = new EditorWindow(
    await desktop.start({
      args: [...args, await saveProject(desktop.home, spoken('Good morning.'))],
      variables: { 'verbolo-production-voiceCloning': 'true' },
      browserFlags: fakeMicrophone(microphone),
    }),
  )
  await window.waitForDocument()
  await window.page.getByTitle('Generate a script, audio, or avatar').click()
  await window.page.getByRole('tab', { name: 'Generate Audio' }).click()
  return window
}

test('a script is read into the microphone, reviewed and submitted, and its voice joins the list', async () => {
  const window = await openVoices()
  const { page } = window
  await window.button('Create your personal voice clone').click()
  await page.getByRole('textbox', { name: 'Name' }).fill('Ada')
  await page.keyboard.type(' Byron')
  await window.button('Get Started').click()
  await page.getByRole('button', { name: 'Record', exact: true }).click()
  await page.getByText('1/3').waitFor()
  // The keys stay with the button that leads on.
  await window.press('Space', 'Space')
  await window.button('Done').click()

  expect(await window.button('Create Voice Clone').isDisabled()).toBe(true)
  await page.getByText('I give Kelvista Verbolo consent').click()
  await window.button('Review Recording').click()
  await window.button('Review Recording').waitFor()
  await window.button('Create Voice Clone').click()
  await page
    .getByRole('region', { name: 'Cloned Voices' })
    .getByRole('button', { name: 'Ada Byron', exact: true })
    .waitFor()
  expect(await window.button('Create your personal voice clone').count()).toBe(0)
  expect(window.application.readOutput()).not.toContain('Unable to play back')
})

test('while the service refuses to delete a failed clone, the keys stay with the button that tries again', async () => {
  const window = await openVoices('--settings', 'debugUseRealVoiceCloneService=true')
  const { page } = window
  await page.getByText('Voice clones failed to load').waitFor()
  const clones = JSON.stringify([{ createId: 'a', name: 'Ada', status: 'rejected' }])
  const headers = { 'Access-Control-Allow-Origin': '*' }
  const readFocused = () => page.evaluate(() => document.activeElement?.textContent)
  await page.route(`**${generativeAudioPaths.clones}`, route => route.fulfill({ body: clones, headers }))
  await page.getByRole('tab', { name: 'Generate Script' }).click()
  await page.getByRole('tab', { name: 'Generate Audio' }).click()
  await window.button('Voice clone error: Ada').click()
  await expect.poll(readFocused).toBe('Try Again')
  await window.press('Enter')
  await answerDialog(page, 'OK')
  await expect.poll(readFocused).toBe('Try Again')
})
