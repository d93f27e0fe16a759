import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { build, type PreviewServer, preview } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Ffmpeg, inputFile, outputFile } from '../../src/engine/node/Ffmpeg'
import { createResponsePolicy } from '../../src/main/window/responsePolicy'
import { createBuiltInDeployment } from '../../src/renderer/foundation/cloud/deployment'
import { findBrowser } from '../../src/shell/browser/findBrowser'

const ffmpeg = new Ffmpeg()
let folder: string
let server: PreviewServer
let browser: Browser
let page: Page

/** Our own pages forbid much of what encoders like to do. */
const policy = createResponsePolicy('', createBuiltInDeployment('http://127.0.0.1:0'), false)

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'workers-'))
  const options = {
    configFile: false,
    logLevel: 'error',
    root: 'e2e/workers/page',
    build: { outDir: join(folder, 'page'), assetsInlineLimit: 0, modulePreload: { polyfill: false } },
  } as const
  await build({ ...options, worker: { format: 'es' } })
  server = await preview({
    ...options,
    preview: { port: 0 },
    plugins: [
      {
        name: 'response-policy',
        configurePreviewServer({ middlewares }) {
          middlewares.use((request, response, next) => {
            const path = request.url === '/' ? '/index.html' : request.url!
            const headers = policy({ path } as Parameters<typeof policy>[0])
            for (const [name, value] of Object.entries(headers)) response.setHeader(name, value)
            next()
          })
        },
      },
    ],
  })
  browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] })
  page = await browser.newPage()
  await page.goto(server.resolvedUrls!.local[0]!)
  await page.waitForFunction('window.workers')
})

afterAll(async () => {
  await browser?.close()
  await server?.close()
  await rm(folder, { recursive: true, force: true })
})

test('the page forbids WebAssembly of its own', async () => {
  const compile = () => WebAssembly.compile(Uint8Array.of(0, 97, 115, 109, 1, 0, 0, 0)).then(() => 'compiled')
  await expect(page.evaluate(compile)).rejects.toThrow('Content Security Policy')
})

test.each([
  [48_000, 48_000],
  [44_100, 16_000],
])('sound at %i samples a second stays the same as MP3 at %i', async (sampleRate, outputRate) => {
  const bytes = await page.evaluate(
    async rates => {
      const getAudioSamples = (start: number, count: number) =>
        Float32Array.from({ length: count }, (_, index) => {
          const time = (start + index) / rates.sampleRate
          return time < 0.5 ? 0 : 0.5 * Math.sin(time * 1000 * Math.PI)
        })
      const source = { sampleRate: rates.sampleRate, getAudioSamples }
      const stream = window.workers.getMp3ReadableStream(source, 0, rates.sampleRate, rates.outputRate)
      const parts: number[] = []
      for await (const part of stream) parts.push(...part)
      return parts
    },
    { sampleRate, outputRate },
  )
  const file = join(folder, 'sound.mp3')
  const decoded = join(folder, 'sound.raw')
  await writeFile(file, Uint8Array.from(bytes))
  ffmpeg.runNow([...inputFile(file), ...outputFile(decoded, 'f32le')])
  const sound = new Float32Array(new Uint8Array(await readFile(decoded)).buffer)

  expect(sound).toHaveLength(outputRate)
  const start = sound.findIndex(sample => Math.abs(sample) > 0.1)
  expect(Math.abs(start / outputRate - 0.5)).toBeLessThan(0.0005)
  // The encoder makes loud sound a twentieth quieter, so that it can't clip.
  const toneAt = (time: number) => 0.475 * Math.sin(time * 1000 * Math.PI)
  const tone = sound.subarray(outputRate * 0.6, outputRate * 0.9)
  const errors = tone.map((sample, index) => Math.abs(sample - toneAt(index / outputRate + 0.6)))
  expect(Math.max(...errors)).toBeLessThan(0.005)
})

test('the quietest window is found off the page, and the samples stay the page’s', async () => {
  const found = await page.evaluate(async () => {
    const samples = Float32Array.from({ length: 2_000_000 }, (_, index) => (index < 1_500_000 ? 0.5 : 0.1))
    return [await window.workers.findMinRmsInRange(samples, 24_000), samples.length]
  })
  expect(found).toEqual([[1_500_000, 1_524_000], 2_000_000])
})

test('a range that can’t be encoded fails the stream', async () => {
  const read = () =>
    window.workers
      .getMp3ReadableStream({ sampleRate: 48_000, getAudioSamples: () => new Float32Array(1) }, 0, 1, 12_345)
      .getReader()
      .read()
  await expect(page.evaluate(read)).rejects.toThrow('Invalid output sample rate')
})
