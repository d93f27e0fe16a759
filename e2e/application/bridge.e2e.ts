import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { Fenra } from '../../src/engine/Fenra'
import { hasTestSpeech, listTestModel, readings } from '../../src/engine/testing/testSpeech'
import type { createOsUtil } from '../../src/renderer/page/bridge/createOsUtil'
import { installKelvista } from '../kelvista/installKelvista'
import { shareApplication } from './startApplication'

const application = shareApplication()

test('the page reads and writes files, whatever they are called', async () => {
  const folder = join(application.desktop.home, 'Ein "odd" näme, 100 % {of} it')
  const result = await application.page.evaluate(async folder => {
    const { fs, path } = window.verboloNodeShim
    const file = path.join(folder, 'a.txt')
    await fs.promises.mkdir(folder)
    const writer = fs.createWriteStream(file)
    writer.write('one ')
    writer.write(new TextEncoder().encode('twö'))
    await writer.close()
    const failure = await fs.promises.readFile(path.join(folder, 'b.txt')).catch(error => error.code)
    const facts = await fs.promises.stat(file)
    return { exists: fs.existsSync(file), size: facts.size, failure, text: await fs.promises.readFile(file) }
  }, folder)
  expect(result).toEqual({ exists: true, size: 8, failure: 'ENOENT', text: 'one twö' })
  expect(readFileSync(join(folder, 'a.txt'), 'utf8')).toBe('one twö')
})

test('the page learns the version of a program', async () => {
  installKelvista(application.desktop, 27, 1, 2)
  const version = await application.page.evaluate(
    file => {
      const { osUtil } = window.verboloNodeShim as unknown as { osUtil: ReturnType<typeof createOsUtil> }
      return osUtil.fileVersion(file)
    },
    join(application.desktop.home, 'kelvista.exe'),
  )
  expect(version).toBe('27.1.2.0')
})

test('the page’s media engine hears a file and plays it', async () => {
  const file = join(application.desktop.home, 'tone.wav')
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'sine=f=480:r=48000:d=5', file])
  const result = await application.page.evaluate(async file => {
    const { fenra } = window.verboloNodeShim as unknown as { fenra: Fenra }
    const second = 705_600_000
    const project = fenra.createProject(second, 48_000, false)
    const duration = project.rippleInsert(0, file, true, false) / second
    await project.whenMediaReady()
    const loudest = Math.max(...project.getAudioSamples(48_000, 100))
    const player = fenra.createPreview(project)
    player.playRange(second, second)
    while (player.currentTime < 1.1 * second) await new Promise(requestAnimationFrame)
    player.dispose()
    project.dispose()
    return { duration, loudest }
  }, file)
  expect(result.duration).toBe(5)
  expect(result.loudest).toBeCloseTo(0.125, 3)
})

test.runIf(hasTestSpeech)(
  'the page’s aligner times words in other processes, and can be cancelled',
  async () => {
    const given = { ...readings.youngMan, model: listTestModel(application.desktop.home) }
    const result = await application.page.evaluate(async ({ path, text, model }) => {
      const aligner = (window.verboloNodeShim as unknown as { fenra: Fenra }).fenra.createAligner(model)
      // No dictionary has the word, so the program that pronounces by rule is needed too.
      const segments = [{ start: 0, end: 2.9, text: text.replace('ill disposed', 'illdisposed') }]
      const cancellation = new AbortController()
      const cancelled = aligner.getAlignedWords(path, segments, cancellation.signal).catch(reason => reason)
      cancellation.abort('cancelled')
      return { cancelled: await cancelled, words: await aligner.getAlignedWords(path, segments) }
    }, given)
    expect(result.cancelled).toBe('cancelled')
    expect(result.words.at(-1)).toMatchObject({ text: 'man', start: expect.closeTo(2.33, 1) })
  },
)
