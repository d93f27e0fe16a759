// Whole imports in the real window, with whichever recogniser is installed: `npm run bench -- import path/to/folder`.
import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { Desktop } from '../e2e/application/Desktop'
import { dropFile } from '../e2e/application/dropFile'
import { EditorWindow } from '../e2e/editor/EditorWindow'
import { asWav, bytesOfSilence, secondsOf } from '../src/engine/testing/testSpeech'
import { findWhisper } from '../src/services/models/installedModels'
import type { Report } from './measuring'
import { findRecordingsFolder, readRecordings } from './speechRecordings'

const forever = { timeout: 0 }

export async function run(report: Report) {
  const folder = findRecordingsFolder()
  if (!folder) return report('not measured: name a folder of recordings', '')
  execFileSync(process.execPath, ['scripts/build.mjs', '--if-changed'])
  const round = Buffer.concat((await readRecordings(folder)).flatMap(one => [one.bytes, bytesOfSilence(0.6)]))

  const inWindow = async (minutes: number, measure: (editor: EditorWindow) => Promise<void>) => {
    const desktop = await Desktop.open()
    try {
      const rounds = Array(Math.ceil((60 * minutes) / secondsOf(round))).fill(round)
      const file = join(desktop.home, 'speech.wav')
      writeFileSync(file, asWav(Buffer.concat(rounds, bytesOfSilence(60 * minutes).length)))
      // The desktop has a home folder of its own, without the model.
      const variables = { VERBOLO_SPEECH_MODEL: findWhisper() ?? 'none' }
      const editor = new EditorWindow(await desktop.start({ variables }))
      await startImport(editor, file)
      await measure(editor)
    } finally {
      await desktop.close()
    }
  }
  await inWindow(15, async editor => {
    await editor.page.waitForResponse(/status/i, forever)
    report('Cancel during recognition', await timeCancel(editor), '1000 ms')
  })
  await inWindow(3, async editor => {
    // The bar moves only while the aligner works.
    while (!(Number(await findProgress(editor).getAttribute('aria-valuenow')) > 40)) await setTimeout(50)
    report('Cancel during alignment', await timeCancel(editor), '1000 ms')
  })
  for (const minutes of [15, 60]) await inWindow(minutes, editor => measureImport(editor, minutes, report))
}

const findProgress = ({ page }: EditorWindow) => page.getByRole('progressbar', { name: 'Transcribing audio' })

async function startImport(editor: EditorWindow, file: string) {
  await editor.button('Account').waitFor()
  await dropFile(editor.page, file)
  await editor.page.getByRole('dialog').getByRole('button', { name: 'Import', exact: true }).click()
  await editor.button('Continue').click()
  await findProgress(editor).waitFor()
}

/** By the page's own clock: the driver looks only now and then. */
async function timeCancel(editor: EditorWindow): Promise<string> {
  const timing = await findProgress(editor).evaluateHandle(bar => {
    const { promise, resolve } = Promise.withResolvers<number>()
    const start = performance.now()
    const observer = new MutationObserver(() => bar.isConnected || resolve(performance.now() - start))
    observer.observe(document.body, { childList: true, subtree: true })
    return { promise }
  })
  await editor.press('Escape')
  return `${(await timing.evaluate(({ promise }) => promise)).toFixed(0)} ms`
}

async function measureImport(editor: EditorWindow, minutes: number, report: Report) {
  const { page } = editor
  const longTasks = await page.evaluateHandle(() => {
    const durations = [0]
    const observer = new PerformanceObserver(list =>
      durations.push(...list.getEntries().map(task => task.duration)),
    )
    observer.observe({ type: 'longtask' })
    return durations
  })
  const begin = performance.now()
  const promise = await page.getByText(/minutes? remaining/).textContent(forever)
  const promisedAt = performance.now()
  await findProgress(editor).waitFor({ state: 'detached', ...forever })
  const end = performance.now()
  await editor.waitForDocument()

  const speed = (60_000 * minutes) / (end - begin)
  report(
    `importing ${minutes} minutes on ${availableParallelism()} cores`,
    `${speed.toFixed(1)} times`,
    'at least 10 on 8',
  )
  // The window counts in whole minutes, rounded up.
  const ratio = Math.ceil((end - promisedAt) / 60_000) / Number(promise?.match(/\d+/))
  report(`  that time beside "${promise}"`, ratio.toFixed(2), '0.5 to 2')
  report(
    '  the longest that the window stood still',
    `${Math.max(...(await longTasks.jsonValue())).toFixed(0)} ms`,
    '1000 ms',
  )
}
