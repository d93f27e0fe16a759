import { dirname } from 'node:path'
import { expect, test } from 'vitest'
import { EffectsPanel } from './EffectsPanel'
import { exportSound } from './exportSound'
import { listen } from './listen'
import { openEditor } from './openEditor'
import { sampleRate, samplesPerWord, ToneWords } from './toneWords'

const text = 'one two three four'
const tones = new ToneWords(text)

test('a person builds a chain, saves it and the project, and the export is what was heard', async () => {
  const editor = await openEditor([project => tones.record(project, text)])
  const { page, file } = editor
  const panel = new EffectsPanel(page)
  const expectChain = (chain: string) => expect.poll(panel.readChain).toBe(chain)
  const expectValue = (name: string, value: string) =>
    expect.poll(() => panel.field(name).inputValue()).toBe(value)
  const giveName = async (name: string) => {
    await page.locator('.basic-modal').getByRole('textbox').fill(name)
    await editor.button('OK').click()
    await editor.waitForDocument()
  }

  await panel.toggle()
  for (const title of ['DeEsser', 'Volume Leveler', 'Equalizer']) await panel.add(title)
  await panel.drag(panel.button('Equalizer effect'), -150)
  await expectChain('Equalizer (selected). DeEsser. Leveler.')
  await editor.press('Control+z')
  await expectChain('DeEsser (selected). Leveler. Equalizer.')
  await panel.drag(panel.button('Leveler effect'), 90)
  await expectChain('DeEsser (selected). Equalizer. Leveler.')
  // Too short a way for a drag.
  await panel.drag(panel.button('Leveler effect'), 6)
  await panel.area.getByRole('switch', { name: 'Turn on/off' }).click()
  await expectChain('DeEsser. Equalizer. Leveler (disabled) (selected).')

  await panel.button('Equalizer effect').click()
  await panel.choose('Preset', 'Add Body')
  const dial = panel.area.getByTitle('Amount of Equalizer processing')
  await panel.drag(dial, -30)
  await expectValue('Processing', '70')
  await editor.press('Control+z')
  await expectValue('Processing', '40')
  await panel.drag(dial, 15)
  await dial.click({ modifiers: ['Control'], position: { x: 20, y: 80 } })
  await expectValue('Processing', '40')
  await panel.drag(dial, -10)
  await expectValue('Gain (dB)', '7')
  await panel.choose('Preset', 'Save Preset...')
  await giveName('Warm')
  await panel.choose('Preset', 'Add Air')
  await panel.choose('Preset', 'User Presets', 'Warm')
  await expectValue('Processing', '50')
  await panel.field('Processing').fill('7')
  await panel.field('Processing').press('ArrowUp')
  await expectValue('Processing', '8')
  await panel.field('Processing').press('Control+z')
  await expectValue('Processing', '50')

  await panel.choose('FX', 'Save Effect Chain Preset...')
  await giveName('Radio')
  await panel.choose('FX', 'Clear All Effects')
  await expectChain('')
  await panel.choose('FX', 'Radio')
  await expectChain('DeEsser (selected). Equalizer. Leveler (disabled).')

  // A key's step and a drag are an undo step each.
  const fader = panel.area.getByRole('slider')
  await panel.field('Output gain').fill('-6')
  await fader.press('ArrowDown')
  await expectValue('Output gain', '-6.1')
  await panel.drag(fader.locator('div'), 260)
  await expectValue('Output gain', '')
  await panel.field('Output gain').press('ArrowUp')
  await expectValue('Output gain', '-61')
  await fader.focus()
  for (const value of ['-6.1', '-6']) {
    await editor.press('Control+z')
    await expectValue('Output gain', value)
  }

  const unsavedTitle = page.getByText('Talk - Edited')
  await unsavedTitle.waitFor()
  await editor.press('Control+s')
  await unsavedTitle.waitFor({ state: 'detached' })
  await panel.button('Dock properties panel').click()
  await editor.press('Control+n')
  await expectChain('')
  const readSpeakers = await listen(page)
  await editor.drop(file)
  await editor.waitForDocument()
  // Docked, it stays at a click beside it; afloat, it closes.
  await editor.select('two')
  await expectChain('DeEsser (selected). Equalizer. Leveler (disabled).')
  await panel.button('Equalizer effect').click()
  expect(await panel.button('Preset').textContent()).toBe('Warm')

  await panel.button('Undock properties panel').click()
  await editor.button('Jump to start').click()
  await panel.area.waitFor({ state: 'detached' })
  await editor.press('Space')
  const hear = () => readSpeakers().then(({ samples, rate }) => tones.recognize(samples, rate))
  await expect.poll(hear).toBe(text)
  await editor.button('Play (Space)').waitFor()

  const [heard, exported] = [await readSpeakers(), await exportSound(editor, dirname(file))]
  const dry = [...tones.soundOf(text)].map(sample => sample * 10 ** (-6 / 20))
  expect(heard.rate).toBe(sampleRate)
  expect(findWordsHeardAlike(exported, heard.samples)).toBe(text)
  expect(findWordsHeardAlike(dry, heard.samples)).toBe('')
})

/** The words of which the speakers got a stretch sample for sample. Several are tried: a busy machine leaves gaps. */
function findWordsHeardAlike(sound: number[], heard: number[]): string {
  const wasHeard = (start: number) => {
    const stretch = sound.slice(start, start + 480)
    return heard.some((_, at) =>
      stretch.every((sample, step) => Math.abs(sample - heard[at + step]) < 3 / 2 ** 15),
    )
  }
  const words = text.split(' ')
  return words
    .filter((_, index) => [0.4, 0.6, 0.8].some(share => wasHeard((index + share) * samplesPerWord)))
    .join(' ')
}
