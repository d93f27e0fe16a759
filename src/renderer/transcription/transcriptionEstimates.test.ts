import { expect, test } from 'vitest'
import { getProjectedCompletionTime, getTotalProgressFromTranscriptProgress } from './transcriptionEstimates'

const factors = { transcription: 0.1, postProcessing: 0.05 }
const progress = {
  audioDurationMs: 600_000,
  startTimeMs: 1_000_000,
  nowMs: 1_020_000,
  fractionalTranscriptionProgress: 0,
  maxConcurrentTranscriptionChunks: 2,
  providerGivesUpdates: true,
}

test.each([
  // 30 s are the guess for the transcription, 30 s for what follows it.
  ['starts as a guess', 0, true, 1_080_000],
  ['moves to the measured rate', 0.5, true, 1_067_500],
  ['stays a guess without updates', 0.5, false, 1_065_000],
])('the projected end %s', (_, fractionalTranscriptionProgress, providerGivesUpdates, end) => {
  const given = { ...progress, fractionalTranscriptionProgress, providerGivesUpdates }
  expect(getProjectedCompletionTime(given, factors)).toBe(end)
})

test('a finished transcription is a part of the job', () => {
  expect(
    getTotalProgressFromTranscriptProgress(100, { transcription: 0.012, postProcessing: 0.1 }),
  ).toBeCloseTo(10.714, 3)
  expect(getTotalProgressFromTranscriptProgress(50, { transcription: 0.012, postProcessing: 0 })).toBe(50)
})
