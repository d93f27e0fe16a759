import { readdirSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { getNodeShimForCurrentThread } from '../../../foundation/system/nodeShim'
import { UserCanceledError } from '../../../foundation/tasks/errors'
import { openSpeechProject } from '../testing/openSpeechProject'
import { openWorkspace } from '../testing/openWorkspace'
import type { ProjectRecording } from './ProjectSound'

const RATE = 48_000

// Workers belong to a browser's page too.
vi.mock('../../../workers/findMinRmsInRange', () => import('../../../workers/soundAnalysis'))

beforeEach(() => {
  // Idle callbacks belong to a browser's page.
  const callbacks: (() => void)[] = []
  vi.stubGlobal('requestIdleCallback', (callback: (deadline: object) => void) => {
    const run = () => callback({ didTimeout: false, timeRemaining: () => 10 })
    return callbacks.push(run) && setTimeout(run)
  })
  vi.stubGlobal('cancelIdleCallback', clearTimeout)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** Four seconds, with a recording of one second in progress at 2 s. */
function openRecordingProject() {
  const { project } = openSpeechProject('a 1 b 1 c 1 d 1')
  const recording = {
    state: 'started' as ProjectRecording['state'],
    audioFile: 'recording.wav',
    sampleIndex: 2 * RATE,
    getScaledSampleCount: () => RATE,
  }
  expect(project.sound.startRecording(recording)).toBe(recording)
  /** The second of the recording that is heard at a second of the project. */
  const hear = (second: number) => {
    const [sample] = project.sound.getAudioSamples(second * RATE, 10)
    return sample === 0 ? null : Math.round(sample * 1000 - 1)
  }
  return { project, recording, hear }
}

test('a recording in progress makes room for itself and is silent', () => {
  const { project, recording, hear } = openRecordingProject()
  expect(project.isRecording).toBe(true)
  expect(project.sampleCount).toBe(5 * RATE)
  expect([0, 1, 2, 3, 4].map(hear)).toEqual([0, 1, null, 2, 3])
  expect(project.sound.getMinMax(RATE, 2 * RATE)).toEqual([0, 0])

  recording.state = 'stopped'
  expect(project.isRecording).toBe(false)
  expect(project.sampleCount).toBe(4 * RATE)
  expect([0, 1, 2, 3].map(hear)).toEqual([0, 1, 2, 3])
})

test('samples may be asked for up to the recording, peaks have to end before it', async () => {
  const { project } = openRecordingProject()
  expect(project.sound.getAudioSamples(RATE, RATE)[0]).toBeGreaterThan(0)
  const readPeaks = async (id: string, start: number) => [
    ...(await project.sound.getPeaks(id, 2, start, 10, RATE / 2)),
  ]
  expect(await readPeaks('touching', RATE)).toEqual([0, 0])
  expect((await readPeaks('before', RATE - 1))[0]).toBeGreaterThan(0)
  expect((await readPeaks('behind', 3 * RATE))[0]).toBeCloseTo(0.003)
})

test.each([
  [0, 0, 0],
  [-1, 10, 10],
  [4 * RATE, 10, 10],
  [4 * RATE - 4, 10, 4],
])('a request from %i for %i samples gives %i', (start, count, length) => {
  const { project } = openSpeechProject('a 1 b 1 c 1 d 1')
  expect(project.sound.getAudioSamples(start, count)).toHaveLength(length)
})

test('the waveform of a word that leaves the view is dropped unless it is there', async () => {
  const { project } = openSpeechProject('a 1 b 1')
  const [first, second] = project.transcript.items
  const draw = (item = first) => project.sound.getWaveformPoints(item, 10, 20, false, 0)
  const points = draw()
  expect(await points).not.toBe('')
  project.sound.cancelGetWaveform(first)
  expect(draw()).toBe(points)
  const dropped = draw(second)
  project.sound.cancelGetWaveform(second)
  expect(await dropped).toBe('')
  expect(await draw(second)).not.toBe('')
})

test('a word that an edit moves before it is drawn shows its own sound', async () => {
  const { project } = openSpeechProject('a 1 b 1 c 1')
  const { items } = project.transcript
  const draw = () => project.sound.getWaveformPoints(items[2], 1, 1000, false, 0)
  const points = draw()
  project.audioEdits.rippleDelete(0, project.editIndex(1))
  expect(await points).toBe('0 1000,0 997,1 997, 1 1000')
  expect(draw()).toBe(points)
})

test('finds the quietest half second, however long the project is', async () => {
  const { project } = openSpeechProject('a 1 b 69')
  // The recording grows louder: its beginning moves to the end.
  project.update(() => {
    project.audioModel.copy(0, project.editIndex(1))
    project.audioModel.paste(project.durationEditTime)
    project.audioModel.rippleDeleteWithNoUndelete(0, project.editIndex(1))
  })
  await project.sound.updateRoomNoiseCandidates()
  expect(project.sound.roomNoiseCandidate).toEqual([69 * RATE, 69.5 * RATE])
})

describe('while a page still reads media in, which are silent until then,', () => {
  function openUnreadProject() {
    const { project } = openSpeechProject('a 1')
    const { csProject } = project.audioModel
    const { promise, resolve } = Promise.withResolvers<void>()
    let isReady = false
    promise.then(() => {
      isReady = true
    })
    const readSamples = csProject.getAudioSamples.bind(csProject)
    vi.spyOn(csProject, 'isMediaReady').mockImplementation(() => isReady)
    vi.spyOn(csProject, 'whenMediaReady').mockReturnValue(promise)
    vi.spyOn(csProject, 'getAudioSamples').mockImplementation((start, count) =>
      isReady ? readSamples(start, count) : new Float32Array(count),
    )
    vi.spyOn(csProject, 'getPeaks').mockImplementation((_count, _start, _length, _stride, peaks) => {
      peaks.fill(isReady ? 0.5 : 0)
    })
    return { project, finishReading: resolve }
  }

  test('a search for quiet sound waits', async () => {
    const { project, finishReading } = openUnreadProject()
    const searching = project.sound.updateRoomNoiseCandidates()
    finishReading()
    await searching
    expect(project.sound.roomNoiseCandidate).toEqual([0, RATE / 2])
  })

  test('the waveforms of words wait, and others are drawn again, once', async () => {
    const { project, finishReading } = openUnreadProject()
    const [word] = project.transcript.items
    const points = project.sound.getWaveformPoints(word, 1, 20, false, 0)
    project.getCache(380)
    const cache = project.getCache(190)
    const redraw = vi.fn()
    project.addCallback(redraw)
    finishReading()
    expect(await points).toContain('0 10,1 10')
    expect(cache.isValid).toBe(false)
    expect(redraw.mock.calls).toEqual([[project, true]])
  })
})

test('a copy for the services is its user’s alone and leaves no file behind, also when it is cancelled', async () => {
  const workspace = openWorkspace()
  onTestFinished(() => workspace.dispose())
  const project = await workspace.createProject()
  onTestFinished(() => project.dispose())
  project.audioModel.insertSilence(0, project.editIndex(1), true)
  const temporaryFolder = join(dirname(workspace.projects), 'temp')
  const modes: number[] = []
  const { promises } = getNodeShimForCurrentThread().fs
  const { readFileBytes } = promises
  const reading = vi.spyOn(promises, 'readFileBytes').mockImplementation((file, position, length) => {
    modes.push(statSync(file).mode & 0o777)
    return readFileBytes(file, position, length)
  })
  onTestFinished(() => reading.mockRestore())
  const bytes = await project.sound.getProjectOpusBuffer(0, 1)
  expect(String.fromCharCode(...bytes.slice(0, 4))).toBe('OggS')
  const canceled = AbortSignal.abort(UserCanceledError)
  await expect(project.sound.getProjectOpusBuffer(0, 1, canceled)).rejects.toBe(UserCanceledError)
  // The encoder that was stopped takes its unfinished file along when it has ended.
  await expect.poll(() => readdirSync(temporaryFolder)).toEqual([])
  if (process.platform !== 'win32') expect(modes).toEqual([0o600])
})
