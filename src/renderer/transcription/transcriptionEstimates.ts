/** How long a step takes in proportion to the sound; depends on the language and its services. */
export interface ProcessingFactors {
  readonly transcription: number
  readonly postProcessing: number
}

export function getProjectedPostProcessCompletionTimeMs(
  audioDurationMs: number,
  factors: ProcessingFactors,
): number {
  return audioDurationMs * factors.postProcessing
}

interface TranscriptionProgress {
  readonly audioDurationMs: number
  readonly nowMs: number
  readonly startTimeMs: number
  /** From 0 to 1 */
  readonly fractionalTranscriptionProgress: number
  readonly maxConcurrentTranscriptionChunks: number
  readonly providerGivesUpdates: boolean
}

/** When a transcription and what follows it should end. It moves from a guess to the measured rate. */
export function getProjectedCompletionTime(
  progress: TranscriptionProgress,
  factors: ProcessingFactors,
): number {
  const { audioDurationMs, nowMs, startTimeMs, fractionalTranscriptionProgress: done } = progress
  const guess = (audioDurationMs * factors.transcription) / progress.maxConcurrentTranscriptionChunks
  const postProcessing = getProjectedPostProcessCompletionTimeMs(audioDurationMs, factors)
  const finishByGuess = nowMs + guess * (1 - done)
  if (!progress.providerGivesUpdates || done <= 0) return finishByGuess + postProcessing
  const finishByProgress = startTimeMs + (nowMs - startTimeMs) / done
  return (1 - done) * finishByGuess + done * finishByProgress + postProcessing
}

/** The share of the whole job that a percentage of its transcription stands for. */
export function getTotalProgressFromTranscriptProgress(
  transcriptionProgress: number,
  { transcription, postProcessing }: ProcessingFactors,
): number {
  return (transcriptionProgress * transcription) / (transcription + postProcessing)
}
