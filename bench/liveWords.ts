// How soon spoken words stand in the window, all the way from the microphone.
import { execFileSync } from 'node:child_process'
import { setTimeout } from 'node:timers/promises'
import { Desktop } from '../e2e/application/Desktop'
import { findRecordings, listeningRate, play } from '../e2e/recording/findRecordings'
import { startRecording, stopButton } from '../e2e/recording/startRecording'
import { asWav, bytesOfReading, bytesOfSilence, readings } from '../src/engine/testing/testSpeech'
import { median, type Report } from './measuring'

const SECONDS = 60
const PAUSE_SECONDS = 3
const SPEECH_LEVEL = 0.02

export async function run(report: Report) {
  execFileSync(process.execPath, ['scripts/build.mjs', '--if-changed'])
  const desktop = await Desktop.open()
  try {
    const parts = Object.values(readings).flatMap(one => [bytesOfReading(one), bytesOfSilence(PAUSE_SECONDS)])
    const editor = await startRecording(desktop, asWav(...parts))
    const begin = performance.now()
    const now = () => (performance.now() - begin) / 1000
    const changes: number[] = []
    for (let shown = await editor.readText(); now() < SECONDS; await setTimeout(25)) {
      const text = await editor.readText()
      if (text !== shown) changes.push(now())
      shown = text
    }
    await stopButton(editor).click()
    await editor.button('Start recording').waitFor()
    report('a minute of recording is in the project, aligned, after', `${(now() - SECONDS).toFixed(1)} s`)

    const pauses = findPauses(play(findRecordings(desktop)[0]))
    // The first may follow a piece of a word. Until the next pause, the last change is the one that ends a sentence.
    const delays = pauses.slice(1, -1).map((pause, index) => {
      const shown = changes.findLast(change => pause < change && change < pauses[index + 2])
      return (shown ?? Number.POSITIVE_INFINITY) - pause
    })
    report(
      `words in the window after the start of a pause, median of ${delays.length}`,
      `${median(delays).toFixed(1)} s`,
    )
    report('at most', `${Math.max(...delays).toFixed(1)} s`, '3 s')
  } finally {
    await desktop.close()
  }
}

/** Where the speech ends before each long pause, in seconds. */
function findPauses(samples: Float32Array): number[] {
  const pauses: number[] = []
  let lastLoud: number | undefined
  for (const [index, sample] of samples.entries()) {
    if (Math.abs(sample) < SPEECH_LEVEL) continue
    const time = index / listeningRate
    if (lastLoud !== undefined && time - lastLoud > PAUSE_SECONDS - 1) pauses.push(lastLoud)
    lastLoud = time
  }
  return pauses
}
