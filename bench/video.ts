// Ten minutes of 1080p with 200 cuts, in a real browser: seeking, playing and exporting. The times are by the clock.
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { JSHandle } from 'playwright-core'
import { type EnginePage, openEnginePage } from '../e2e/engine/openEnginePage'
import { pictureArguments } from '../src/engine/export/encoderArguments'
import type { Project } from '../src/engine/Fenra'
import type { TimelinePreview } from '../src/engine/playback/TimelinePreview'
import { beeps, FILM_RATE, numberedPictures, readFrame } from '../src/engine/testing/numberedFilm'
import { median, percentile, type Report, timeUntilDone } from './measuring'

const SECONDS = 600
/** The film repeats so many seconds, which is quicker than encoding all of it. */
const ROUND = 20
const BITRATE = 8_000_000
const PREVIEW = { width: 551, height: 310 }

/** In seconds. Most are words; every tenth is a sentence. */
const cuts = Array.from({ length: 200 }, (_, index) => ({
  start: 0.5 + 30 * Math.floor(index / 10) + 2.713 * (index % 10),
  duration: index % 10 === 9 ? 4.1 : 0.21 + 0.13 * (index % 7),
}))

export async function run(report: Report) {
  const engine = await openEnginePage()
  try {
    const film = await writeFilm(engine)
    const project = await engine.page.evaluateHandle(
      async ([film, cuts]) => {
        const project = window.openProject(film)
        const inUnits = (seconds: number) => Math.round(seconds * window.second)
        project.rippleDeleteMultiple(
          cuts.map(cut => ({ start: inUnits(cut.start), duration: inUnits(cut.duration) })),
        )
        await project.whenMediaReady()
        return project
      },
      [film, cuts] as const,
    )
    await measureSeeking(engine, project, report)
    await measurePlaying(project, report)
    await measureExport(engine, project, film, report)
  } finally {
    await engine.close()
  }
}

async function writeFilm({ ffmpeg, folder }: EnginePage): Promise<string> {
  const [round, film] = [join(folder, 'round.mp4'), join(folder, 'film.mp4')]
  const numbers = `${numberedPictures(ROUND, { width: 1920, height: 1080 })},crop=iw:ih/3:0:0`
  const graph = `testsrc2=s=1920x1080:r=${FILM_RATE}:d=${ROUND}[moving];${numbers}[bars];[moving][bars]overlay`
  await ffmpeg.run(['-filter_complex', graph, '-preset', 'veryfast', '-g', `${2 * FILM_RATE}`, round])
  const inputs = ['-stream_loop', `${SECONDS / ROUND - 1}`, '-i', round, '-f', 'lavfi', '-i', beeps(SECONDS)]
  await ffmpeg.run([...inputs, '-c:v', 'copy', '-ar', '48000', film])
  return film
}

async function measureSeeking({ ffmpeg }: EnginePage, project: JSHandle<Project>, report: Report) {
  const times: number[] = []
  const starts: number[] = []
  let wrong = 0
  for (let round = 1; round <= 31; round++) {
    const seconds = (round * 0.2173 * SECONDS) % (0.6 * SECONDS)
    const { time, line } = await project.evaluate(seek, { seconds, ...PREVIEW })
    const inFile = cuts.reduce((at, cut) => (at >= cut.start ? at + cut.duration : at), seconds)
    const played = (inFile % ROUND) * FILM_RATE - readFrame(line, { ...PREVIEW, height: 1 }).number
    if (played < -0.02 || played >= 1) wrong++
    times.push(time)
    starts.push(await timeUntilDone(() => ffmpeg.version()))
  }
  const both = `${median(times).toFixed(0)} / ${percentile(times, 95).toFixed(0)} ms`
  report('the right frame after a seek, median and 95th percentile', both, 'median 250 ms')
  report('  of that, for ffmpeg to start at all', `${median(starts).toFixed(0)} ms`)
  report('  wrong frames', `${wrong}`, '0')
}

async function measurePlaying(project: JSHandle<Project>, report: Report) {
  const playing = project.evaluate(play, { seconds: 60, ...PREVIEW })
  const memory: number[] = []
  for (const wait of [15_000, 44_000])
    memory.push(await setTimeout(wait).then(() => process.memoryUsage.rss()))
  const { rate, longest, gaps, heap } = await playing
  const megabytes = (amounts: number[]) =>
    `${amounts.map(bytes => (bytes / 2 ** 20).toFixed(0)).join(' / ')} MB`
  report('frames a second in 60 s of playback across cuts', rate.toFixed(1), 'at least 24')
  report('  the longest that one stood still', `${longest.toFixed(0)} ms`)
  report('  gaps in the sound', `${gaps}`, '0')
  report("  the page's memory, at most, in the first and the second half", megabytes(heap))
  report("  the host's memory after 15 s and at the end", megabytes(memory))
}

async function measureExport(
  { ffmpeg, folder }: EnginePage,
  project: JSHandle<Project>,
  film: string,
  report: Report,
) {
  const sound = ['-c:a', 'aac', '-b:a', '192000', '-ac', '2', '-movflags', '+faststart']
  const plain = await timeUntilDone(() =>
    ffmpeg.run(['-i', film, ...pictureArguments(BITRATE), ...sound, join(folder, 'uncut.mp4')]),
  )
  const order = { file: join(folder, 'cut.mp4'), bitrate: BITRATE }
  const ours = await timeUntilDone(() => project.evaluate(exportFilm, order))
  report(
    `the export beside the ${(plain / 1000).toFixed(0)} s of ffmpeg alone`,
    (ours / plain).toFixed(2),
    '1.5',
  )
}

// These run in the page.

type Looking = typeof PREVIEW & { seconds: number }

/** Gives a line of the frame, through its number. */
async function seek(project: Project, { seconds, width, height }: Looking) {
  const preview = window.fenra.createPreview(project)
  const pixels = new Uint8Array(4 * width * height)
  const start = performance.now()
  preview.seek(seconds * window.second)
  while (!preview.getCurrentFrame(width, height, pixels)) await new Promise(requestAnimationFrame)
  const time = performance.now() - start
  preview.dispose()
  return { time, line: [...pixels.subarray(40 * width, 44 * width)] }
}

async function play(project: Project, { seconds, width, height }: Looking) {
  const preview = window.fenra.createPreview(project) as TimelinePreview
  const pixels = new Uint8Array(4 * width * height)
  const context = document.body
    .appendChild(Object.assign(document.createElement('canvas'), { width, height }))
    .getContext('2d')!
  const heap = [0, 0]
  const changes: number[] = []
  let last = ''
  preview.playRange(0, seconds * window.second)
  while (preview.isPlaying) {
    preview.getCurrentFrame(width, height, pixels)
    context.putImageData(new ImageData(new Uint8ClampedArray(pixels.buffer), width, height), 0, 0)
    const bars = Array.from(
      { length: 16 },
      (_, bar) => pixels[4 * Math.floor(10 * width + ((bar + 0.5) * width) / 16)] >> 7,
    ).join()
    if (bars !== last) changes.push(performance.now())
    last = bars
    const half = Number(preview.currentTime > (seconds / 2) * window.second)
    heap[half] = Math.max(
      heap[half],
      (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize,
    )
    await new Promise(requestAnimationFrame)
  }
  const { gaps } = preview
  preview.dispose()
  const longest = Math.max(...changes.slice(1).map((time, index) => time - changes[index]))
  return { rate: changes.length / seconds, longest, gaps, heap }
}

async function exportFilm(project: Project, { file, bitrate }: { file: string; bitrate: number }) {
  const exporter = window.fenra.createExporter(project, file, {
    format: 'mp4',
    width: 1920,
    height: 1080,
    frameRate: 30,
    bitrate,
  })
  exporter.start()
  while (exporter.getProgress() < 100) {
    if (exporter.getErrorMessage()) throw new Error(exporter.getErrorMessage())
    await window.wait(100)
  }
}
