// The aligner and whichever recogniser is installed, on real recordings: `npm run bench -- speech path/to/folder`.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { setTimeout } from 'node:timers/promises'
import { createInstalledAligner } from '../src/engine/alignment/createInstalledAligner'
import { ForcedAligner } from '../src/engine/alignment/ForcedAligner'
import type { AlignedWord } from '../src/engine/Fenra'
import { Ffmpeg, whenEnded } from '../src/engine/node/Ffmpeg'
import { asWav, bytesOfSilence, listTestModel, secondsOf } from '../src/engine/testing/testSpeech'
import type { JobWord } from '../src/protocols/captionService'
import { describeRecognition } from '../src/services/recognition/describeRecognition'
import { findAcousticModel } from '../src/services/recognition/models/installedModels'
import { fetchWords, openLiveSocket, startJob } from '../src/services/recognition/testing/recognitionClients'
import { startTestServices, type TestServices } from '../src/services/testing/startTestServices'
import { median, type Report, timeUntilDone } from './measuring'
import {
  findRecordingsFolder,
  isFiller,
  type Recording,
  readRecordings,
  shareOfWrongWords,
} from './speechRecordings'

/** The limits of wrong words are those of the rough recogniser. */
const groups = [
  { name: 'LJ001-*', pattern: /^LJ001-/, boundaries: '20, 50 ms', wrongWords: '33 %' },
  { name: 'austen*', pattern: /^austen/, wrongWords: '33 %' },
  { name: 'libritts_*', pattern: /^libritts_/, wrongWords: '38 %' },
  { name: '*_corpus', pattern: /_corpus$/, boundaries: '25, 100 ms' },
  { name: 'others', pattern: /^(?!LJ001-|austen|libritts_|.*_corpus$)/ },
]
const isReading = ({ text }: Recording) => !text.split(' ').some(text => isFiller({ text }))
const percent = (value: number) => `${value.toFixed(1)} %`

export async function run(report: Report) {
  const folder = findRecordingsFolder()
  if (!folder) return report('not measured: name a folder of recordings', '')
  const recordings = await readRecordings(folder)
  await measureAligner(recordings, report)

  report('recogniser', describeRecognition().recognizer)
  await using services = await startTestServices()
  const heard = await measureWrongWords(services, recordings, report)
  const readings = recordings.filter(isReading)
  const onPieces = shareOfWrongWords(readings.map(one => ({ right: one.text, heard: heard.get(one)! })))
  await measureImport(services, readings, percent(onPieces), report)
  await measureLiveWords(services, readings, percent(onPieces), report)
}

async function measureAligner(recordings: Recording[], report: Report) {
  const aligner = new ForcedAligner(findAcousticModel()!)
  const align = ({ bytes, seconds }: Recording, words: readonly { text: string }[]) => {
    const excerpt = {
      samples: new Int16Array(new Uint8Array(bytes).buffer),
      offset: 0,
      start: 0,
      end: seconds,
    }
    return aligner.align(excerpt, words.map(word => word.text).join(' '), 'en')
  }
  const found = new Map<Recording, Awaited<ReturnType<typeof align>>>()
  const time = await timeUntilDone(async () => {
    for (const one of recordings) found.set(one, await align(one, one.timedWords ?? [one]))
  })
  const seconds = recordings.reduce((sum, one) => sum + one.seconds, 0)
  report(
    'aligning on one core, beside real time',
    `${((1000 * seconds) / time).toFixed(0)} times`,
    'at least 20',
  )

  for (const { name, pattern, boundaries } of groups) {
    const errors = recordings
      .filter(one => pattern.test(one.name) && one.timedWords)
      .flatMap(one => {
        const words = found.get(one)!.filter(word => !word.isAdded)
        return one.timedWords!.flatMap(({ start, end }, i) => [start - words[i].start, end - words[i].end])
      })
      .map(error => Math.round(1000 * Math.abs(error)))
      .sort((one, other) => one - other)
    const figures = `${median(errors)}, ${errors[Math.floor(0.9 * errors.length)]} ms`
    if (errors.length) report(`word boundaries of ${name}: median, 90th percentile`, figures, boundaries)
  }

  let [fillerCount, foundCount] = [0, 0]
  for (const one of recordings.filter(one => one.timedWords?.some(isFiller))) {
    const added = (
      await align(
        one,
        one.timedWords!.filter(word => !isFiller(word)),
      )
    ).filter(word => word.isAdded)
    for (const { start, end } of one.timedWords!.filter(isFiller)) {
      fillerCount++
      if (added.some(word => word.start < end && word.end > start)) foundCount++
    }
  }
  report('fillers found that the text lacks', `${foundCount} of ${fillerCount}`, 'at least 80 %')
  const invented = recordings.filter(isReading).flatMap(one => found.get(one)!.filter(word => word.isAdded))
  report('fillers found in readings, given the right text', `${invented.length}`, '0')
  aligner.dispose()
}

/** As the page sends it. */
async function asOpus(wav: Buffer): Promise<Buffer> {
  const encoder = new Ffmpeg().start(
    '-i pipe:0 -ar 48000 -ac 2 -b:a 128k -f opus pipe:1'.split(' '),
    undefined,
    'pipe',
  )
  encoder.stdin!.end(wav)
  const [opus] = await Promise.all([buffer(encoder.stdout!), whenEnded(encoder)])
  return opus
}

const textOf = (words: JobWord[]) => words.map(word => word.text).join(' ')

async function measureWrongWords(services: TestServices, recordings: Recording[], report: Report) {
  const heard = new Map<Recording, string>()
  let invented = 0
  for (const one of recordings) {
    const words = await fetchWords(services, await startJob(services, await asOpus(asWav(one.bytes))))
    heard.set(one, textOf(words))
    if (isReading(one)) invented += words.filter(isFiller).length
  }
  for (const { name, pattern, wrongWords } of groups) {
    const texts = recordings
      .filter(one => pattern.test(one.name))
      .map(one => ({ right: one.text, heard: heard.get(one)! }))
    if (texts.length) report(`wrong words in ${name}`, percent(shareOfWrongWords(texts)), wrongWords)
  }
  report('fillers found in readings, given the recognised text', `${invented}`, '0')
  return heard
}

/** The work that an import waits for: encoding, recognition, and the aligner once more. The page's own is missing. */
async function measureImport(
  services: TestServices,
  readings: Recording[],
  onPieces: string,
  report: Report,
) {
  const round = Buffer.concat(readings.flatMap(one => [one.bytes, bytesOfSilence(0.6)]))
  const rounds = Math.ceil((15 * 60) / secondsOf(round))
  const seconds = rounds * secondsOf(round)
  const folder = mkdtempSync(join(tmpdir(), 'speech-bench-'))
  const wav = join(folder, 'long.wav')
  const ffmpeg = new Ffmpeg()
  try {
    writeFileSync(wav, asWav(...Array(rounds).fill(round)))
    let words: JobWord[] = []
    const transcription = await timeUntilDone(async () => {
      words = await fetchWords(services, await startJob(services, await asOpus(readFileSync(wav))))
    })
    const aligner = createInstalledAligner(ffmpeg, listTestModel(folder))
    const postProcessing = await timeUntilDone(() => aligner.getAlignedWords(wav, toSegments(words)))

    const right = `${readings.map(one => one.text).join(' ')} `.repeat(rounds)
    report(
      'wrong words in a long file of the readings',
      percent(shareOfWrongWords([{ right, heard: textOf(words) }])),
      onPieces,
    )
    const speed = `${((1000 * seconds) / (transcription + postProcessing)).toFixed(1)} times`
    report(
      `recognising and aligning ${Math.round(seconds / 60)} minutes on ${availableParallelism()} cores`,
      speed,
      'at least 10 on 8',
    )
    const factors = describeRecognition().processingFactors
    const expected = 1000 * seconds * (factors.transcription + factors.postProcessing)
    report(
      '  that time beside the one that the services expect',
      ((transcription + postProcessing) / expected).toFixed(2),
      '0.5 to 2',
    )
  } finally {
    rmSync(folder, { recursive: true })
  }
}

/** As the page cuts them: at pauses of half a second. */
function toSegments(words: JobWord[]): AlignedWord[] {
  const segments: AlignedWord[] = []
  for (const { start, end, text } of words) {
    const last = segments.at(-1)
    if (last && start - last.end < 0.25)
      Object.assign(last, { end: end + 0.25, text: `${last.text} ${text}` })
    else segments.push({ start: Math.max(0, start - 0.25), end: end + 0.25, text })
  }
  return segments
}

async function measureLiveWords(
  services: TestServices,
  readings: Recording[],
  onPieces: string,
  report: Report,
) {
  /** As much as the recorder hands over at once. */
  const BLOCK_BYTES = 2 * 4267
  const { socket, words, stop } = await openLiveSocket(services)
  const arrivals: { at: number; upTo: number }[] = []
  const begin = performance.now()
  const now = () => (performance.now() - begin) / 1000
  socket.on('message', () => arrivals.push({ at: now(), upTo: words.at(-1)!.end }))

  const longest = readings.toSorted((one, other) => other.seconds - one.seconds).slice(0, 4)
  const pauses: number[] = []
  let sent = 0
  for (const { bytes, seconds } of longest) {
    pauses.push(sent + seconds)
    const sound = Buffer.concat([bytes, bytesOfSilence(1)])
    for (let first = 0; first < sound.length; first += BLOCK_BYTES) {
      const block = sound.subarray(first, first + BLOCK_BYTES)
      sent += secondsOf(block)
      await setTimeout(1000 * Math.max(0, sent - now()))
      socket.send(block)
    }
  }
  await stop()
  const delays = pauses.map(pause => {
    const { at, upTo } = arrivals.findLast(({ upTo }) => upTo < pause + 0.5)!
    return at - upTo
  })
  report('live words after the start of a pause, at most', `${Math.max(...delays).toFixed(1)} s`, '3 s')

  const whole = await openLiveSocket(services)
  for (const { bytes } of readings) whole.socket.send(Buffer.concat([bytes, bytesOfSilence(0.6)]))
  await whole.stop()
  const texts = {
    right: readings.map(one => one.text).join(' '),
    heard: whole.words.map(({ word }) => word).join(' '),
  }
  report(`wrong live words in the readings (${onPieces} as files)`, percent(shareOfWrongWords([texts])))
}
