import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getUiOptionsState } from '../../../stores/useUiOptionsStore'
import { GenerationProgress } from './GenerationProgress'

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 })
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => setTimeout(callback, 100))
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
})
afterEach(() => void vi.useRealTimers())

const inSeconds = (seconds: number) => Date.now() + seconds * 1000
const report = (seconds: number, Progress: number) => ({
  NewEstimatedCompletionDate: new Date(inSeconds(seconds)).toISOString(),
  Progress,
})

function valueAfter(seconds: number) {
  vi.advanceTimersByTime(seconds * 1000)
  const { value } = getUiOptionsState().progressState.modal
  return value && Math.round(value)
}

test('the bar keeps the rate of the first estimate, jumps ahead to what is reported and stays at its end', () => {
  const progress = new GenerationProgress()
  progress.startProgressTracking(inSeconds(100))
  expect(valueAfter(10)).toBe(10)
  progress.onProgressUpdate(report(20, 40))
  expect(valueAfter(5)).toBe(45)
  progress.onProgressUpdate(report(-60, 90))
  expect(valueAfter(5)).toBe(50)
  expect(valueAfter(70)).toBe(100)
  progress.onProgressUpdate(report(50, 20))
  expect(valueAfter(1)).toBe(100)
})

test('it waits for an estimate that lies ahead, and once hidden leaves the next one alone', async () => {
  const progress = new GenerationProgress()
  progress.startProgressTracking(inSeconds(-1))
  expect(valueAfter(5)).toBe(null)
  progress.onProgressUpdate(report(10, 70))
  expect(valueAfter(2)).toBe(20)

  progress.hide()
  new GenerationProgress()
  progress.fill()
  progress.hide()
  await vi.advanceTimersByTimeAsync(5000)
  expect(getUiOptionsState().progressState.modal).toMatchObject({ isVisible: true, value: null })
})
