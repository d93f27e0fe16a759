// Live sound must get the words that an import of it gets: the first ones soon, and the last ones soon after the stop.
import { execFileSync } from 'node:child_process'
import { availableParallelism } from 'node:os'
import { setTimeout } from 'node:timers/promises'
import type { WebSocket } from 'ws'
import type { AlignedWord } from '../src/engine/Fenra'
import { asWav, bytesOfSilence, secondsOf } from '../src/engine/testing/testSpeech'
import { fetchWords, openLiveSocket, startJob } from '../src/services/recognition/testing/recognitionClients'
import { startTestServices, type TestServices } from '../src/services/testing/startTestServices'
import { compareTexts, shareOfWrongWords, wordsOf } from './compareTexts'
import type { Report } from './measuring'
import { isFiller, type Recording } from './speechRecordings'
import { type Conversation, joinRecordings, judge, shortenPauses } from './speechSituations'

const SECONDS = 90
/** The page hangs up then. */
const LONGEST_WAIT = '20 s'
const CORE_COUNTS = [4, 2, 1]
/** As much as the recorder hands over at once. */
const BLOCK_BYTES = 2 * 4267

export async function measureLiveWords(
  services: TestServices,
  readings: Recording[],
  onPieces: string,
  report: Report,
) {
  const longest = readings.toSorted((one, other) => other.seconds - one.seconds).slice(0, 4)
  const sound = longest.map(({ bytes }) => Buffer.concat([bytes, bytesOfSilence(1)]))
  const pauses = longest.map(
    ({ seconds }, index) => secondsOf(Buffer.concat(sound.slice(0, index))) + seconds,
  )
  const { socket, words, interim, stop } = await openLiveSocket(services, { wantsInterim: true })
  const arrivals: { at: number; upTo: number }[] = []
  const begin = performance.now()
  socket.on('message', () => {
    const last = interim.at(-1) ?? words.at(-1)
    if (last) arrivals.push({ at: (performance.now() - begin) / 1000, upTo: last.end })
  })
  await speak(socket, Buffer.concat(sound))
  await stop()
  const delays = pauses.map(pause => {
    const first = arrivals.find(({ upTo }) => upTo > pause - 1)
    return first ? first.at - Math.min(first.upTo, pause) : Number.POSITIVE_INFINITY
  })
  report('live words after the start of a pause, at most', `${Math.max(...delays).toFixed(1)} s`, '3 s')

  const whole = await openLiveSocket(services)
  for (const { bytes } of readings) whole.socket.send(Buffer.concat([bytes, bytesOfSilence(0.6)]))
  await whole.stop()
  const texts = {
    right: readings.map(one => one.text).join(' '),
    heard: whole.words.map(({ word }) => word).join(' '),
  }
  const wrong = `${shareOfWrongWords([texts]).toFixed(1)} %`
  report(`wrong words in the readings for who wants no interim ones (${onPieces} as files)`, wrong)
}

export async function measureLiveRecordings(
  services: TestServices,
  readings: Recording[],
  freeSpeech: Recording[],
  report: Report,
) {
  const hurried = joinRecordings(freeSpeech.map(shortenPauses), SECONDS, 7, 0.3)
  await compareWithImport('readings', joinRecordings(readings, SECONDS), services, report)
  await compareWithImport('free speech', joinRecordings(freeSpeech, SECONDS), services, report)
  await compareWithImport('free speech with short pauses', hurried, services, report)
  for (const count of CORE_COUNTS) {
    const name = `the same on ${count} ${count === 1 ? 'core' : 'cores'}`
    await onCores(count, fewer => compareWithImport(name, hurried, fewer, report, LONGEST_WAIT), report)
  }
}

async function compareWithImport(
  name: string,
  conversation: Conversation,
  services: TestServices,
  report: Report,
  longestWait = '8 s',
) {
  const imported = await fetchWords(services, await startJob(services, asWav(conversation.bytes)))
  const live = await record(services, conversation.bytes)
  const [missing, wanted] = [live.words, imported].map(words => judge(conversation, words).missingWords)
  const [found, ofImport] = [live.words, imported].map(words => words.filter(isFiller).length)
  const texts = [live.words, imported].map(words => wordsOf(words.map(({ text }) => text).join(' ')))
  const different = compareTexts(texts[1], texts[0]).filter(step => step.isWrong).length
  report(`${name}, recorded live: words missing (${wanted} in an import)`, `${missing}`, `${wanted}`)
  report(`  fillers (${ofImport} in an import)`, `${found}`, `at least ${ofImport}`)
  report('  words that differ from those of the import', `${different}`, '0')
  report("  words on another recording's sound", `${judge(conversation, live.words).misplaced.length}`, '0')
  report('  the last word after the stop', `${live.secondsToLastWord.toFixed(1)} s`, longestWait)
  report('  errors', live.errors.join(' ') || '0', '0')
}

async function record(services: TestServices, bytes: Buffer) {
  const { socket, words, errors, stop } = await openLiveSocket(services, { wantsInterim: true })
  let lastWordAt = 0
  socket.on('message', () => {
    lastWordAt = performance.now()
  })
  await speak(socket, bytes)
  const stoppedAt = performance.now()
  await stop()
  return {
    words: words.map(({ word, start, end }): AlignedWord => ({ text: word, start, end })),
    errors,
    secondsToLastWord: (lastWordAt - stoppedAt) / 1000,
  }
}

/** Takes as long as the sound. */
async function speak(socket: WebSocket, bytes: Buffer) {
  const begin = performance.now()
  for (let first = 0; first < bytes.length; first += BLOCK_BYTES) {
    const end = first + BLOCK_BYTES
    await setTimeout(Math.max(0, begin + 1000 * secondsOf(bytes.subarray(0, end)) - performance.now()))
    socket.send(bytes.subarray(first, end))
  }
}

/** As on a small computer: what is started meanwhile inherits the limit. */
async function onCores(count: number, measure: (services: TestServices) => Promise<void>, report: Report) {
  if (process.platform !== 'linux' || availableParallelism() <= count)
    return report(`on ${count} cores`, 'not measured: needs Linux and more cores')
  const limitTo = (cores: string) => execFileSync('taskset', ['-acp', cores, `${process.pid}`])
  const all = /: (\S+)$/.exec(String(execFileSync('taskset', ['-cp', `${process.pid}`])).trim())![1]
  limitTo(`0-${count - 1}`)
  try {
    await using services = await startTestServices()
    await measure(services)
  } finally {
    limitTo(all)
  }
}
