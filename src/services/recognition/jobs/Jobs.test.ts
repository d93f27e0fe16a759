import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Jobs } from './Jobs'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function startEndless(jobs: Jobs) {
  let given!: { signal: AbortSignal; advance: (heard?: number) => void }
  const id = jobs.start((signal, advance) => {
    given = { signal, advance }
    return new Promise(() => {})
  })
  return { id, ...given }
}

test('a job is stopped and forgotten once nobody has asked about it for 15 seconds', () => {
  const jobs = new Jobs()
  const [polled, left] = [startEndless(jobs), startEndless(jobs)]
  vi.advanceTimersByTime(14_000)
  jobs.statusOf(polled.id)
  vi.advanceTimersByTime(14_000)
  expect([polled.signal.aborted, left.signal.aborted]).toEqual([false, true])
  expect(jobs.statusOf(left.id).status).toBe('Deleted')
})

test('a job outlasts any time in which this process sleeps or stands still', () => {
  const jobs = new Jobs()
  const { id, signal } = startEndless(jobs)
  // At its end each timer fires once, before the requests that wait are read.
  vi.runOnlyPendingTimers()
  expect(signal.aborted).toBe(false)
  expect(jobs.statusOf(id).status).toMatch('Running')
})

test('the status of a job that waits changes with the work before it, and not while all hangs', () => {
  const jobs = new Jobs()
  const [working, waiting] = [startEndless(jobs), startEndless(jobs)]
  const before = jobs.statusOf(waiting.id)
  vi.advanceTimersByTime(10_000)
  expect(jobs.statusOf(waiting.id)).toEqual(before)
  working.advance(30)
  working.advance()
  expect(jobs.statusOf(waiting.id)).not.toEqual(before)
  expect(jobs.statusOf(working.id).heard).toBe(30)
})
