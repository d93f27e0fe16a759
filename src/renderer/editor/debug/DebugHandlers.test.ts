import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { onCloseInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { Settings } from '../../foundation/settings/Settings'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import { openTestEditor } from '../testing/openTestEditor'
import { DebugHandlers } from './DebugHandlers'
import { performance_recorder_default } from './PerformanceRecorder'
import { createProjectTools } from './projectTools'

async function openWithTools(...scenes: string[]) {
  const page = await openTestEditor(...scenes)
  mkdirSync(page.projects)
  onTestFinished(new DebugHandlers(page.editor).registerHandlers())
  // The bus doesn't tell when a handler has ended, or whether it failed.
  return Object.assign(page, { tools: createProjectTools(page.editor) })
}

test('the stress test leaves words, scenes and length as they were', async () => {
  const page = await openWithTools('so 0.5 um 0.5 hello 1', 'again 1')
  const read = () => [page.text, page.editor.transcript.items.map(item => item.toSaveableItem())]
  const before = read()
  await page.tools.stressTest?.(null)
  expect(read()).toEqual(before)
  expect(page.editor.project.audioModel.undoCount).toBe(1)
})

test('the room noise is exported once it has been found, and cancelling that is no error', async () => {
  const page = await openWithTools('hello 1 _ 1')
  // The label would need somebody who is signed in.
  channelFeatures.aiLabeling = false
  const file = join(page.projects, 'noise.wav')
  const exportNoise = () => page.tools.exportRoomNoiseCandidates?.(null)
  await exportNoise()
  page.editor.project.sound.roomNoiseCandidate = [48_000, 72_000]
  page.dialogs.answerNext(file)
  await exportNoise()
  const halfASecond = 24_000 * 2 * 2
  expect(readFileSync(file).length / halfASecond).toBeCloseTo(1, 1)

  const { audioModel } = page.editor.project
  const exportAudio = audioModel.exportAudio.bind(audioModel)
  vi.spyOn(audioModel, 'exportAudio').mockImplementation((...request) => {
    page.send('cancel')
    return exportAudio(...request)
  })
  page.dialogs.answerNext(join(page.projects, 'cancelled.wav'))
  await exportNoise()
  expect(page.dialogs.shown).toHaveLength(2)
  expect(readdirSync(page.projects)).not.toContain('cancelled.wav')
})

test('a simulated progress takes the place of the one before, and stays away after a cancel', async () => {
  const page = await openWithTools()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const readAfter = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    const { modal, kelvistaSync } = getUiOptionsState().progressState
    return [modal, kelvistaSync].map(({ isVisible, value }) => isVisible && value)
  }
  page.send('debugProgressKelvistaSync')
  expect(await readAfter(4)).toEqual([false, 40])
  page.send('debugProgressDeterminate')
  expect(await readAfter(3)).toEqual([30, false])
  page.send('cancel')
  expect([await readAfter(1), await readAfter(3)].flat()).not.toContainEqual(expect.any(Number))
})

test('a number is set by hand, but not to something that is none', async () => {
  const page = await openWithTools()
  const enter = (text: string) => {
    page.send('debugSetSetting', 'sectionBreakGapLength', 'number', 5)
    onCloseInputDialog(text, true)
  }
  enter('2.5')
  await vi.waitFor(() => expect(Settings.sectionBreakGapLength).toBe(2.5))
  page.dialogs.answerNext('OK')
  enter('abc')
  await vi.waitFor(() =>
    expect(page.dialogs.shown[0]?.message).toBe('Invalid value provided for sectionBreakGapLength'),
  )
  expect(Settings.sectionBreakGapLength).toBe(2.5)
})

test('recorded timings are saved among the projects', async () => {
  const { projects } = await openWithTools()
  performance_recorder_default.startRecording('draw', { words: 3 })()
  await performance_recorder_default.writeToFile()
  const name = readdirSync(projects).find(file => /^[\d-]+T[\d.-]+Z\.json$/.test(file))!
  expect(JSON.parse(readFileSync(join(projects, name), 'utf8'))).toMatchObject({
    draw: [{ time: expect.any(Number), metadata: { start: { words: 3 }, end: {} } }],
  })
})
