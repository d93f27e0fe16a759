import { readdirSync, readFileSync } from 'node:fs'
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { hasTestSpeech, readings } from '../../../../engine/testing/testSpeech'
import { ALIGNMENT_JOB_LABEL, captionPaths } from '../../../../protocols/captionService'
import { askCaptions, fetchWords } from '../../../../services/recognition/testing/recognitionClients'
import { startTestServices } from '../../../../services/testing/startTestServices'
import { neverCanceled } from '../../tasks/cancellation'
import { UserCanceledError } from '../../tasks/errors'
import { installNodeTestShim } from '../../testing/nodeTestShim'
import { signInTo } from '../testing/signInTo'
import { captionService } from './captionService'
import { uploadToCaptionServiceInChunks } from './submitJobs'
import { waitForCaptionServiceResultsWithTimeout } from './waitForResults'

const shim = installNodeTestShim()
const services = await startTestServices()
await signInTo(services)
afterAll(async () => {
  await services.close()
  shim.dispose()
})
afterEach(() => vi.restoreAllMocks())

test.each([
  [25_000_000, [10_002_432, 10_002_432, 4_995_136]],
  [0, [0]],
])('a file of %i bytes arrives in its chunks', async (length, sizes) => {
  const requests = vi.spyOn(globalThis, 'fetch')
  await uploadToCaptionServiceInChunks(new Blob([new Uint8Array(length)]), 'opus', 'any', neverCanceled)
  // The completion lists what the service has said that it got.
  expect(JSON.parse(String(requests.mock.lastCall?.[1]?.body))).toEqual({
    ExpectedChunks: sizes.map((size, index) => ({ chunkNumber: index + 1, size })),
  })
})

test.runIf(hasTestSpeech)('a job can come in one form, if that has all its files', async () => {
  const job = { language: 'en-US', label: ALIGNMENT_JOB_LABEL, configurationId: 'any' }
  const sound = new Blob([readFileSync(readings.youngMan.path)])
  const text = new Blob([JSON.stringify({ tiers: { onlyTier: { entries: [[0, 0.5, 'He was']] } } })])
  const id = await captionService.createJobWithUpload(job, sound, 3, neverCanceled, text)
  expect(await fetchWords(services, id)).toMatchObject([{ text: 'he' }, { text: 'was' }])

  const form = new FormData()
  form.set('supportingFile', text)
  form.set('language', 'en-US')
  await expect(askCaptions(services, captionPaths.directUpload, form)).rejects.toThrow('400')
  expect(readdirSync(services.workFolder, { withFileTypes: true }).filter(entry => entry.isFile())).toEqual(
    [],
  )
})

describe('the wait for a job', () => {
  beforeEach(
    () => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] }),
  )
  afterEach(() => void vi.useRealTimers())

  /** The service answers by the seconds since the start; without a status it fails. */
  async function waitFor(getStatus: (second: number) => string | undefined, cancelAt?: number) {
    let second = 0
    vi.spyOn(globalThis, 'fetch').mockImplementation(async address => {
      const status = getStatus(second)
      const answer = String(address).endsWith('/status') ? { status } : { words: [] }
      return Response.json(answer, { status: status ? 200 : 500 })
    })
    const source = new AbortController()
    let outcome: unknown
    const keep = (value: unknown) => {
      outcome = value
    }
    waitForCaptionServiceResultsWithTimeout('transcription', 'id', source.signal, 600).then(keep, keep)
    // After a sleep of any length, all timers are due and fire once.
    await vi.runOnlyPendingTimersAsync()
    while (!outcome && ++second < 1000) {
      if (second === cancelAt) source.abort(UserCanceledError)
      await vi.advanceTimersByTimeAsync(1000)
    }
    await vi.runOnlyPendingTimersAsync()
    expect(vi.getTimerCount()).toBe(0)
    return { outcome: outcome instanceof Error ? outcome.message : outcome, second }
  }

  test('lasts as long as the status keeps changing', async () => {
    const { outcome } = await waitFor(second =>
      second < 300 ? `Step ${Math.floor(second / 50)}` : 'Completed',
    )
    expect(outcome).toEqual({ words: [] })
  })

  test('ends a minute after the last change', async () => {
    expect(await waitFor(second => `Step ${Math.min(second, 100)}`)).toEqual({
      outcome: 'transcription timed out while waiting for Caption Service results.',
      second: 162,
    })
  })

  test('outlasts a short silence of the service, but not a long one', async () => {
    expect((await waitFor(second => (second < 9 ? undefined : 'Completed'))).outcome).toEqual({ words: [] })
    expect((await waitFor(() => undefined)).outcome).toContain('Exceeded maximum polling errors')
  })

  test('ends with a cancel at once, also between the retries of a request', async () => {
    expect(await waitFor(() => undefined, 5)).toEqual({ outcome: 'Canceled by user', second: 5 })
  })
})
