import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { findPluginProcesses, readParameter } from '../../src/engine/testing/realPlugins'
import type { Desktop } from '../application/Desktop'
import { answerDialog, waitForDialog } from '../application/dialogs'
import { EditorWindow } from './EditorWindow'
import { EffectsPanel } from './EffectsPanel'
import { exportSound } from './exportSound'
import { listen } from './listen'
import { openEditor } from './openEditor'
import { sampleRate, ToneWords } from './toneWords'

const PLUGIN = 'ZamComp'
const LOWEST_THRESHOLD = -60

/** In decibels above the recording, whose tone reaches half of the scale. */
const levelOf = (samples: number[]) => 20 * Math.log10(2 * Math.max(0, ...samples))

/** Only the mouse reaches a plug-in's window. */
async function turnThresholdDown(desktop: Desktop): Promise<void> {
  const window = await desktop.xdotool('search', '--sync', '--onlyvisible', '--name', `^${PLUGIN}$`)
  const drag = `mousemove --window ${window} 212 65 mousedown 1 mousemove_relative 0 400 mouseup 1`
  await desktop.xdotool('windowraise', window, ...drag.split(' '))
}

test.runIf(process.platform === 'linux')(
  'a plug-in is added, changed in its window, saved, exported, killed while it plays, and reloaded',
  async () => {
    const first = await openEditor([
      project => new ToneWords('la').record(project, Array(60).fill('la').join(' ')),
    ])
    const { desktop } = first.application
    const library = new EffectsPanel(first.page)
    await library.toggle()
    await library.button('Add effect').click()
    await library.button('Add New VST...').click()
    await first.page.getByRole('button', { name: 'OK', exact: true }).click()
    await (await waitForDialog(first.page, 'Open')).getByText(`${PLUGIN}.vst3`).click()
    await answerDialog(first.page, 'Open')
    await library.button('Show Effect').waitFor()

    const turnAndSave = async () => {
      await turnThresholdDown(desktop)
      await first.press('Control+s')
      const [, state = ''] = /"state":"([^"]+)"/.exec(readFileSync(first.file, 'utf8')) ?? []
      return readParameter(state, 'thr')
    }
    await expect.poll(turnAndSave, { interval: 200 }).toBe(LOWEST_THRESHOLD)
    await first.waitForDocument()
    first.application.process.kill('SIGTERM')
    await first.application.ended

    const editor = new EditorWindow(await desktop.start({ args: [first.file] }))
    const { page, application } = editor
    await editor.waitForDocument()
    await listen(page)
    const exported = levelOf(
      (await exportSound(editor, desktop.home)).slice(10 * sampleRate, 10.1 * sampleRate),
    )
    // Four to one from the threshold on.
    expect(Math.abs(exported + 40)).toBeLessThan(2)
    await editor.press('Escape')
    await editor.waitForDocument()

    const hear = async () =>
      levelOf(await page.evaluate(() => window.speakers.samples.splice(0).slice(-2400)))
    // On a busy machine the recording may be over in between.
    const playAndHear = async () => {
      if (await editor.button('Play (Space)').isVisible()) await editor.press('Control+ArrowUp', 'Space')
      return hear()
    }
    const findProcesses = () => findPluginProcesses(application.process.pid!, PLUGIN)
    await expect.poll(findProcesses).toHaveLength(1)
    const [running] = findProcesses()
    await editor.button('Play (Space)').click()
    await expect.poll(hear).toBeCloseTo(exported, 0)
    process.kill(running, 'SIGKILL')
    await expect.poll(hear).toBeCloseTo(0, 0)

    const panel = new EffectsPanel(page)
    await panel.toggle()
    await panel.button(PLUGIN).click()
    await panel.button('Reload Effect').waitFor()
    await panel.button('Reload Effect').click()
    await panel.button('Show Effect').waitFor()
    await expect.poll(playAndHear, { interval: 500 }).toBeCloseTo(exported, 0)
  },
)
