import { readFileSync, rmSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { Ffmpeg } from '../../src/engine/node/Ffmpeg'
import { readFrame } from '../../src/engine/testing/numberedFilm'
import { answerDialog, waitForDialog } from '../application/dialogs'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from './EditorWindow'
import { FILM_SIZE, film } from './film'
import { openEditor } from './openEditor'
import { saveProject } from './saveProject'

const ffmpeg = new Ffmpeg()

/** The number of the frame on a canvas. */
const numberOn = (canvas: Locator) => async () => {
  const size = { width: 64, height: 4 }
  const pixels = await canvas.evaluate((shown: HTMLCanvasElement, { width, height }) => {
    const context = new OffscreenCanvas(width, height).getContext('2d')!
    context.drawImage(shown, 0, 0, width, height)
    return [...context.getImageData(0, 0, width, height).data]
  }, size)
  return readFrame(pixels, size).number
}

async function exportTo(editor: EditorWindow, file: string) {
  await editor.button('Export').click()
  await editor.button('Export to File...').click()
  await editor.button('Preset').waitFor()
  await editor.press('Enter')
  await answerDialog(editor.page, 'Save', file)
}

test('the picture follows the words in the preview, the thumbnails and the exported film', async () => {
  const editor = await openEditor([film('one 2 two 2 three 2 four 2')])
  const { page } = editor
  const preview = numberOn(page.getByRole('img', { name: 'Video preview' }))
  const thumbnail = numberOn(editor.list.locator('[data-thumbnail]'))
  await expect.poll(thumbnail).toBe(120)

  await editor.select('two')
  await expect.poll(preview).toBe(60)
  await editor.press('Delete')
  await expect.poll(preview).toBe(120)
  await expect.poll(thumbnail).toBe(150)
  await editor.button('Scene Bar').click()
  await expect
    .poll(numberOn(page.getByRole('region', { name: 'Scene Bar Panel' }).locator('canvas')))
    .toBe(150)

  const seen = new Set<number>()
  // On a busy machine, playback can be over before its pictures have come.
  while (seen.size < 3) {
    await editor.select('one')
    await expect.poll(preview).toBe(0)
    await editor.press('Escape', 'Space')
    for (let number = 0; number !== 239; number = await preview()) seen.add(number)
    await editor.button('Pause').waitFor({ state: 'detached' })
  }
  expect([...seen].filter(number => number >= 60 && number < 120)).toEqual([])

  const folder = dirname(editor.file)
  await exportTo(editor, join(folder, 'talk.mp4'))
  await page.getByText('Exported talk as .mp4').waitFor()
  const raw = [
    '-vf',
    'fps=1:round=up,scale=320:180',
    '-pix_fmt',
    'rgba',
    '-f',
    'rawvideo',
    join(folder, 'talk.raw'),
  ]
  await ffmpeg.run(['-i', join(folder, 'talk.mp4'), ...raw])
  const bytes = readFileSync(join(folder, 'talk.raw'))
  const numberAt = (second: number) =>
    readFrame(bytes.subarray(second * 4 * FILM_SIZE.width * FILM_SIZE.height), FILM_SIZE).number
  expect([0, 1, 2, 5].map(numberAt)).toEqual([0, 30, 120, 210])
})

test('a project opens without one of its videos, shows the rest, and says why it is not exported', async () => {
  const desktop = await openDesktop()
  let sources: string[] = []
  const file = await saveProject(desktop.home, film('gone 8'), film('still 2 there 6'), project => {
    sources = project.audioModel.getSources()
  })
  const gone = join(dirname(file), 'Project Data', basename(sources[0]))
  rmSync(gone)
  const editor = new EditorWindow(await desktop.start({ args: [file] }))
  await answerDialog(editor.page, 'OK')
  await editor.waitForDocument()
  const preview = numberOn(editor.page.getByRole('img', { name: 'Video preview' }))
  await editor.select('there')
  await expect.poll(preview).toBe(60)
  await editor.select('gone')
  await expect.poll(preview).toBe(0)

  await editor.press('Escape')
  await exportTo(editor, join(desktop.home, 'talk.mp4'))
  expect(await (await waitForDialog(editor.page, 'OK')).textContent('body')).toContain(
    `${gone} can't be read`,
  )
})
