// The way of the switch `useNewTranscriptionProcessor`, and of aligning again. Ranges are edit units of the project.
import { alignAudioFileToTranscriptRange } from '../../alignment/alignAudioFileToTranscriptRange'
import { createAlignerStrategy } from '../../alignment/createAlignerStrategy'
import { type CancelToken, throwIfCanceled } from '../../foundation/tasks/cancellation'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { updateProgressState } from '../../stores/useUiOptionsStore'
import { clipItems, itemsStartingIn, moveItems, timesIn } from '../itemTimes'
import { transcribe } from '../queue/transcribe'
import type { BreakTimes, TranscriptionResult } from '../TranscriptionResult'
import { withProjectSelectionFile } from '../temporaryCopies'
import { logTranscriptionError, showAlignmentError, showTranscriptionError } from '../transcriptionErrors'
import { removeNoiseRemover, withNormalizedProject } from '../withNormalizedProject'
import { type Span, TranscriptionProcessor } from './TranscriptionProcessor'

type Items = readonly TranscriptItem[]

export type ProcessorResult = TranscriptionResult & BreakTimes

interface Run extends Span {
  readonly project: VerboloProject
  readonly token: CancelToken
  readonly interactive: boolean
  /** The words, where they needn't be recognised. */
  readonly knownItems?: Items
}

/** `file` holds the range's sound, where there is one already. */
export function transcribeAndPostProcessTextWithNormalizedVolume(
  project: VerboloProject,
  start: number,
  end: number,
  token: CancelToken,
  file?: string,
  interactive = true,
): Promise<ProcessorResult> {
  return runOnNormalizedCopy({ project, start, end, token, interactive }, file)
}

export function postProcessTextWithNormalizedVolume(
  project: VerboloProject,
  start: number,
  end: number,
  token: CancelToken,
): Promise<ProcessorResult> {
  const knownItems = moveItems(itemsStartingIn(project.transcript.items, start, end), -start)
  return runOnNormalizedCopy({ project, start, end, token, interactive: true, knownItems })
}

function runOnNormalizedCopy(run: Run, existingFile?: string): Promise<ProcessorResult> {
  const { project, start, end, token } = run
  const runOn = (file: string) =>
    withNormalizedProject(file, project.sampleRate, token, copy => runTranscriptionProcessor(run, copy))
  return existingFile ? runOn(existingFile) : withProjectSelectionFile(project, start, end, token, runOn)
}

/** `copy` holds the range's sound from its time 0. */
async function runTranscriptionProcessor(run: Run, copy: VerboloProject): Promise<ProcessorResult> {
  const { project, start, end, token, interactive } = run
  const range = { start: start / project.editRate, end: end / project.editRate, hasTranscriptScrunch: false }
  let items: Items
  try {
    items = run.knownItems ?? (await recognize(copy, token))
  } catch (error) {
    throwIfCanceled(token)
    logTranscriptionError('Failed to transcribe audio. ', error)
    if (interactive) await showTranscriptionError(error)
    const nothing = { transcriptItems: [], updatedSectionTimes: [], newParagraphTimes: [] }
    return { ...range, ...nothing, didTranscribe: false, didAlign: false }
  }

  removeNoiseRemover(copy)
  const { strategy } = await createAlignerStrategy(
    {
      storageDirectory: await project.requireStorageDirectory(),
      getOpusBuffer: () => copy.sound.getProjectOpusBuffer(0, copy.duration, token),
      exportWavToPath: path => copy.sound.exportSpeechWav(path, 0, copy.durationEditTime, token),
    },
    copy.duration,
  )
  const { editRate } = project
  const { sectionsModel } = project.transcriptModel
  const toRange = (times: number[]) => timesIn(times, start, end).map(time => time - start)
  // Every alignment ends with the strategy's clean-up, which would take the sound away from the next chunk.
  const lasting = strategy && { ...strategy, cleanup: undefined }
  const processor = new TranscriptionProcessor({
    editRate,
    duration: end - start,
    sectionTimes: toRange(sectionsModel.getSectionTimes()),
    paragraphTimes: toRange(sectionsModel.getParagraphTimes()),
    alignWords: lasting
      ? (words, chunk) =>
          alignAudioFileToTranscriptRange(lasting, editRate, words, chunk.start, chunk.end, token, [
            {
              startIndex: 0,
              endIndex: words.length - 1,
              startTime: chunk.start / editRate,
              endTime: chunk.end / editRate,
            },
          ])
      : undefined,
  })
  const processed = await processor
    .postProcessInChunks(clipItems(items, 0, end - start), token)
    .finally(() => strategy?.cleanup?.())
  if (interactive && strategy && !processed.didAlign) await showAlignmentError()
  return { ...range, ...processed, didTranscribe: true }
}

async function recognize(copy: VerboloProject, token: CancelToken) {
  const { editRate, duration } = copy
  const chunks = await transcribe({
    editRate,
    startTime: 0,
    duration,
    getEncodedSound: (start, end) => copy.sound.getProjectOpusBuffer(start, end, token),
    cancelToken: token,
    onProgress: updateProgressState,
  })
  if (chunks.some(chunk => chunk.hasTranscriptScrunch)) {
    throw new Error('Segment Transcriber returned failed transcription result chunks')
  }
  return chunks.flatMap(chunk => chunk.transcriptItems)
}
