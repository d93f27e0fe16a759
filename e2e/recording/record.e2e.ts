import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import {
  asWav,
  bytesOfReading,
  bytesOfSilence,
  hasTestSpeech,
  readings,
} from '../../src/engine/testing/testSpeech'
import { fetchWords, startJob } from '../../src/services/recognition/testing/recognitionClients'
import { startTestServices } from '../../src/services/testing/startTestServices'
import { catchOpenings } from '../application/catchOpenings'
import { answerDialog } from '../application/dialogs'
import { openDesktop } from '../application/startApplication'
import { startRecording, stopButton } from './startRecording'

test.runIf(hasTestSpeech)(
  'at a first start a person speaks into the microphone, deletes a word, and it is not heard in the export',
  async () => {
    const desktop = await openDesktop()
    // It is said again and again, so once whole, wherever the countdown ends.
    const editor = await startRecording(desktop, asWav(bytesOfSilence(2), bytesOfReading(readings.married)))
    const said = 'have been made still more respectable'
    await expect.poll(editor.readText).toContain(said)
    await stopButton(editor).click()
    await editor.button('Start recording').waitFor()
    await editor.waitForDocument()

    const words = (await editor.readText()).split(' ')
    const index = words.findIndex((_, i) => words.slice(i - 3, i + 3).join(' ') === said)
    const earlierOnes = words.slice(0, index).filter(word => word === 'still').length
    await editor.list.getByText('still', { exact: true }).nth(earlierOnes).click()
    await editor.press('Delete')
    await expect.poll(editor.readText).toContain('have been made more respectable')

    const exported = join(desktop.home, 'edited.wav')
    await editor.button('Export').click()
    await editor.button('Export to File...').click()
    await editor.button('Preset').waitFor()
    await editor.press('Enter')
    await answerDialog(editor.page, 'Save', exported)
    await editor.page.getByText('Exported edited as .wav').waitFor()

    await using services = await startTestServices()
    const heard = await fetchWords(services, await startJob(services, readFileSync(exported)))
    expect(heard.map(word => word.text).join(' ')).toContain(' made more ')
  },
)

const isLinux = process.platform === 'linux'

// Elsewhere a browser would open.
test.runIf(hasTestSpeech && isLinux)(
  'signing out ends a recording, and its words are there before',
  async () => {
    const desktop = await openDesktop()
    const { variables } = catchOpenings(desktop)
    const sound = asWav(bytesOfSilence(1), bytesOfReading(readings.married))
    const editor = await startRecording(desktop, sound, { variables })
    await expect.poll(editor.readText).toContain('respectable')
    await editor.button('Account').click()
    await editor.button('Sign Out').click()
    await editor.button('Sign In').waitFor()
    expect([await stopButton(editor).count(), await editor.readText()]).toEqual([
      0,
      expect.stringContaining('respectable'),
    ])
  },
)
