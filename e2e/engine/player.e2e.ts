import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EnginePage, openEnginePage } from './openEnginePage'

let engine: EnginePage
let speech: string

beforeAll(async () => {
  engine = await openEnginePage()
  speech = join(engine.folder, 'speech.wav')
  engine.ffmpeg.runNow(['-f', 'lavfi', '-i', 'sine=f=480:r=48000:d=3', speech])
})

afterAll(() => engine?.close())

test('the player starts, stops and starts over, and says so', async () => {
  const result = await engine.page.evaluate(async path => {
    const { second, wait } = window
    const project = window.openProject(path)
    await project.whenMediaReady()
    const player = window.openPlayer(project)
    const states = [player.getIsPlaying()]
    const heard = () => window.heard.splice(0).join(' ')
    const untilStopped = async () => {
      while (!window.heard.includes('stopped')) await wait(5)
      return heard()
    }

    player.seek(2.5 * second)
    player.play()
    states.push(player.getIsPlaying())
    const toEnd = await untilStopped()
    const end = player.getCurrentTime() / second
    states.push(player.getIsPlaying())

    player.play()
    const again = player.getCurrentTime() / second
    player.pause()
    const paused = await untilStopped()

    player.setOutputDeviceIndex(99)
    let missing = ''
    try {
      player.play()
    } catch (error) {
      missing = (error as Error).message
    }
    const failed = await untilStopped()

    player.setUseSystemDefaultDevice(true)
    player.playRange(second, 1.1 * second, true)
    for (let last = 0; player.getCurrentTime() >= last; await wait(1)) last = player.getCurrentTime()
    const looped = player.getCurrentTime() / second
    while (player.getPeak(0) < 0.05) await wait(1)
    player.setOutputDb(-100)
    while (player.getPeak(0) > 0.001) await wait(1)
    const isPlayingSilence = player.getIsPlaying()
    player.dispose()
    project.dispose()
    return {
      states,
      toEnd,
      end,
      again,
      paused,
      missing,
      failed,
      looped,
      isPlayingSilence,
      disposed: heard(),
    }
  }, speech)
  expect(result).toMatchObject({
    states: [false, true, false],
    toEnd: 'started stopped',
    end: 3,
    paused: 'started stopped',
    missing: 'The output device 99 is missing.',
    failed: 'started stopped',
    isPlayingSilence: true,
    disposed: 'started stopped',
  })
  expect(result.again).toBeLessThan(1)
  expect(result.looped).toBeGreaterThanOrEqual(1)
  expect(result.looped).toBeLessThan(1.1)
})

test('the player goes on although its output device has failed for a moment', async () => {
  await engine.page.evaluate(async path => {
    const contexts: AudioContext[] = []
    const Original = AudioContext
    window.AudioContext = class extends Original {
      constructor(options?: AudioContextOptions) {
        super(options)
        contexts.push(this)
      }
    }
    const project = window.openProject(path)
    await project.whenMediaReady()
    const player = window.openPlayer(project)
    const passes = async (time: number) => {
      while (player.getCurrentTime() <= time) await window.wait(5)
    }
    player.play()
    await passes(0)
    // As the browser does it then.
    await contexts.at(-1)!.suspend()
    await passes(player.getCurrentTime() + 0.2 * window.second)
    player.dispose()
    project.dispose()
    window.AudioContext = Original
  }, speech)
})

test('the player can be closed while it waits for an output', async () => {
  const failures = await engine.page.evaluate(async path => {
    const failures: string[] = []
    addEventListener('unhandledrejection', ({ reason }) => failures.push(String(reason)))
    const project = window.openProject(path)
    await project.whenMediaReady()
    const player = window.openPlayer(project)
    player.play()
    while (player.getCurrentTime() === 0) await window.wait(5)
    player.pause()
    const { resume } = AudioContext.prototype
    const answered = new Promise<void>(done => {
      AudioContext.prototype.resume = function () {
        // Else it runs already.
        void this.suspend()
        const answer = resume.call(this)
        const tell = () => setTimeout(done)
        answer.then(tell, tell)
        return answer.then()
      }
    })
    player.play()
    player.dispose()
    AudioContext.prototype.resume = resume
    project.dispose()
    await answered
    return failures
  }, speech)
  expect(failures).toEqual([])
})

test('the playhead waits when its device turns out to sound later, and never steps back', async () => {
  const [before, during, after] = await engine.page.evaluate(async path => {
    let latency = 0
    const told = Object.getOwnPropertyDescriptor(AudioContext.prototype, 'outputLatency')!
    Object.defineProperty(AudioContext.prototype, 'outputLatency', { ...told, get: () => latency })
    const project = window.openProject(path)
    await project.whenMediaReady()
    const player = window.openPlayer(project)
    const passes = async (time: number) => {
      while (player.getCurrentTime() <= time) await window.wait(5)
    }
    player.playRange(0, 3 * window.second, true)
    await passes(0)
    const times = [player.getCurrentTime()]
    latency = 1000
    times.push(player.getCurrentTime())
    const clock = new AudioContext()
    while (clock.currentTime < 0.3) await window.wait(5)
    times.push(player.getCurrentTime())
    latency = 0
    await passes(times[2])
    player.dispose()
    project.dispose()
    await clock.close()
    Object.defineProperty(AudioContext.prototype, 'outputLatency', told)
    return times
  }, speech)
  expect(during).toBeGreaterThanOrEqual(before)
  expect(after).toBe(during)
})
