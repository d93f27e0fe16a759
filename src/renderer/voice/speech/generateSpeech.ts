import { err, ok, type Result } from 'neverthrow'
import { generativeAudioPaths } from '../../../protocols/generativeAudio'
import { http_service_default } from '../../foundation/cloud/httpService'
import { askAgainWhenBroken } from '../../foundation/cloud/retriedRequests'
import { statusCodes } from '../../foundation/constants'
import { type CancelToken, neverCanceled, throwIfCanceled } from '../../foundation/tasks/cancellation'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { replaceTextWithPronunciations } from '../../model/transcript/speech/replaceTextWithPronunciations'
import { getServiceUrl } from '../getServiceUrl'
import { createStrategyFromProviderConfig } from '../strategies/strategySelection'
import type { TtsOutputProperties, TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import {
  canceledError,
  generationError,
  type TtsError,
  toGenerationError,
  unavailableError,
} from '../TtsError'
import { convertMp3ToPcm16 } from './convertMp3ToPcm16'
import {
  combineAlignmentInfo,
  createPartialItemsFromSourceText,
  createPartialItemsFromWordTimings,
  type PartialItem,
} from './partialItems'

const SAMPLE_RATE = 44_100
const noResponse = 'No response received from the audio service.'

export interface TtsSpeechResult {
  /** The words of the text as it was given, not as the dictionary has them pronounced. */
  partialItems: PartialItem[]
  /** One channel of 16-bit samples, without a header. Empty only for a text without letters and digits. */
  audioData: Uint8Array<ArrayBuffer>
  /** What the samples are to be stored as. */
  audioFormat: 'wav'
  audioSampleRate: number
}

/**
 * Has the service speak a text. Never throws; the token aborts the request. What the service gets to read may have other
 * blanks and marks than the text whose words come back.
 */
export async function generateSpeech(
  text: string,
  config: TtsProviderConfig,
  cancelToken: CancelToken = neverCanceled,
  textToRead = text,
): Promise<Result<TtsSpeechResult, TtsError>> {
  if (!text) return err(generationError('Cannot generate speech without source text'))
  try {
    // All other sentences would be lost with this one.
    const result = await askAgainWhenBroken(
      () => requestSpeech(text, config, cancelToken, textToRead),
      cancelToken,
    )
    throwIfCanceled(cancelToken)
    return result
  } catch (error) {
    if (cancelToken.aborted || error === UserCanceledError) {
      return err(canceledError('Generate Speech Canceled'))
    }
    console.error('Failed generating speech. Error: ', error)
    return err(toGenerationError(error, 'Failed generating speech.'))
  }
}

async function requestSpeech(
  text: string,
  config: TtsProviderConfig,
  cancelToken: CancelToken,
  textToRead: string,
): Promise<Result<TtsSpeechResult, TtsError>> {
  const strategy = createStrategyFromProviderConfig(config)
  const { audioCodec } = strategy.getOutputProperties(config)
  const response = await http_service_default.postWithNvxAuthTokenStream(
    getServiceUrl(generativeAudioPaths.speech),
    JSON.stringify(strategy.buildRequest(replaceTextWithPronunciations(textToRead), config)),
    cancelToken,
  )
  if (response.status === statusCodes.unavailable) return err(unavailableError())
  if (!response.ok || !response.body) return err(generationError(noResponse))

  const { audioChunks, alignments } = await strategy.processResponseStream(response.body.getReader())
  const audioData = await decode(audioChunks, audioCodec)
  const sound = { audioData, audioFormat: 'wav', audioSampleRate: SAMPLE_RATE } as const
  if (audioData.length === 0) {
    // As a success, this would replace the scene's sound by silence.
    if (/[\p{L}\p{N}]/u.test(text))
      return err({ ...generationError('No audio received from the audio service.'), sentence: text })
    return ok({ partialItems: [{ text, start: 0, end: 0 }], ...sound })
  }
  const alignment = combineAlignmentInfo(alignments)
  const timed = alignment ? createPartialItemsFromWordTimings(alignment) : []
  return ok({ partialItems: createPartialItemsFromSourceText(text, timed), ...sound })
}

async function decode(chunks: readonly Uint8Array[], codec: TtsOutputProperties['audioCodec']) {
  const bytes = new Uint8Array(chunks.reduce((length, chunk) => length + chunk.length, 0))
  let position = 0
  for (const chunk of chunks) {
    bytes.set(chunk, position)
    position += chunk.length
  }
  if (bytes.length === 0) return bytes
  if (codec === 'mp3') return convertMp3ToPcm16(bytes, SAMPLE_RATE)
  if (codec !== 'pcm') throw new Error(`Unsupported output format: ${codec}`)
  // Half a sample would turn all that is written behind it into noise.
  if (bytes.length % 2 !== 0) throw new Error('The audio is incomplete.')
  return bytes
}
