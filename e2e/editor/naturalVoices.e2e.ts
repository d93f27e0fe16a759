import { expect, onTestFinished, test } from 'vitest'
import { generativeAudioPaths } from '../../src/protocols/generativeAudio'
import { createToyKokoro } from '../../src/services/generativeAudio/testing/toyKokoro'
import { startToyHub } from '../../src/services/recognition/testing/toyHub'
import { openEditor } from './openEditor'
import { spoken } from './saveProject'

const slowly = { timeout: 90_000 }

test('a first script is spoken by a natural voice, which is fetched for it', async () => {
  const hub = await startToyHub(createToyKokoro())
  onTestFinished(() => void hub.close())
  const pause = Promise.withResolvers<void>()
  hub.pause = pause.promise
  const variables = { VERBOLO_VOICE_MODEL: undefined, HF_ENDPOINT: hub.address }
  const window = await openEditor([project => project.wordEdits.insertPlaceholderWordAtIndex(0)], {
    variables,
  })
  const { page } = window
  const asked: string[] = []
  page.on('request', request => {
    if (request.url().endsWith(generativeAudioPaths.speech)) asked.push(request.postDataJSON()?.text)
  })

  await window.press('Control+Enter')
  await window.button('Done Scripting').waitFor()
  await page.keyboard.type('Last winter we visited the little shop. The owner showed us a letter.')
  await window.button('Done Scripting').click()
  await page.getByTitle('Generate a script, audio, or avatar').click()
  await page.getByRole('tab', { name: 'Generate Audio' }).click()
  const voices = page.getByRole('region', { name: 'Premium Voices' })
  await voices.getByRole('button', { name: 'Heart', exact: true }).click()
  await page.getByRole('button', { name: 'Generate Audio', exact: true }).click()
  await page.getByText('Use a Robotic Voice').waitFor()
  pause.resolve()
  await expect.poll(() => asked, slowly).toHaveLength(2)
  await window.waitForDocument()

  asked.length = 0
  await window.word('letter.').click()
  await window.press('Control+Enter')
  await window.button('Done Scripting').waitFor()
  await window.word('letter.').click({ position: { x: 1, y: 10 } })
  await page.keyboard.type('long ')
  await window.button('Done Scripting').click()
  await expect.poll(() => asked, slowly).toEqual(['The owner showed us a long letter.\n'])
  await window.waitForDocument()
})

test('a natural voice is heard in the very preview that it is fetched for', async () => {
  const hub = await startToyHub(createToyKokoro())
  onTestFinished(() => void hub.close())
  const pause = Promise.withResolvers<void>()
  hub.pause = pause.promise
  const variables = { VERBOLO_VOICE_MODEL: undefined, HF_ENDPOINT: hub.address }
  const { page } = await openEditor([spoken('Good morning.')], { variables })

  await page.getByTitle('Generate a script, audio, or avatar').click()
  await page.getByRole('tab', { name: 'Generate Audio' }).click()
  const voices = page.getByRole('region', { name: 'Premium Voices' })
  await voices.getByRole('button', { name: 'Start previewing voice Heart' }).click()
  const notice = page.getByRole('button', { name: 'Downloading Voices' })
  // With its spinner at the end, which needs more room on its corners while it turns.
  const measureHidden = (element: HTMLElement) => {
    for (const animation of element.getAnimations({ subtree: true })) animation.cancel()
    return element.scrollWidth - element.clientWidth
  }
  expect(await notice.evaluate(measureHidden)).toBe(0)
  pause.resolve()
  await voices.getByRole('button', { name: 'Stop previewing voice Heart' }).waitFor()
})
