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
    const second = 705_600_000
    const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
    const project = window.fenra.createProject(second, 48_000, true)
    project.rippleInsert(0, path, true, false)
    await project.whenMediaReady()
    const player = window.openPlayer(project)
    const states = [player.getIsPlaying()]
    const heard = () => window.heard.splice(0).join(' ')
    const untilStopped = async () => {
      while (!window.heard.includes('stopped')) await wait(5)
      return heard()
    }

    player.seek(2.7 * second)
    player.play()
    states.push(player.getIsPlaying())
    await wait(150)
    const peak = player.getPeak(0)
    const toEnd = await untilStopped()
    const end = player.getCurrentTime() / second
    states.push(player.getIsPlaying())

    player.play()
    await wait(150)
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
    await wait(250)
    const looped = player.getCurrentTime() / second
    player.setOutputDb(-100)
    await wait(100)
    const silent = player.getPeak(0)
    player.dispose()
    project.dispose()
    return { states, peak, toEnd, end, again, paused, missing, failed, looped, silent, disposed: heard() }
  }, speech)
  expect(result).toMatchObject({
    states: [false, true, false],
    toEnd: 'started stopped',
    end: 3,
    paused: 'started stopped',
    missing: 'The output device 99 is missing.',
    failed: 'started stopped',
    disposed: 'started stopped',
  })
  expect(result.peak).toBeGreaterThan(0.05)
  expect(result.again).toBeLessThan(1)
  expect(result.looped).toBeGreaterThanOrEqual(1)
  expect(result.looped).toBeLessThan(1.1)
  expect(result.silent).toBeLessThan(0.001)
})
