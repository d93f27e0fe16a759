import type { ListenOptions, PrerecordedResults } from '../../../../protocols/listen'
import { type CancelToken, raceWithCancellationToken } from '../../../foundation/tasks/cancellation'
import { strings } from '../../../resources/strings'
import { getBaseOptions, getListenAddress, retrieveAccessToken } from '../deepgramRequests'
import type { BufferRecognizer, BufferResult, ResultCallback } from '../Recognizer'
import { readStream } from './readStream'
import { reportWords } from './reportWords'

/** Sends the sound in one request, whose answer has the words. */
export class DeepgramPipeRecognizer implements BufferRecognizer {
  readonly resultCallbacks: ResultCallback[] = []
  private readonly languageCode: string

  constructor(languageCode: string) {
    this.languageCode = languageCode
  }

  async transcribe(
    readable: ReadableStream<Uint8Array>,
    _mimeType: string,
    token: CancelToken,
  ): Promise<BufferResult> {
    const request = transcribePrerecordedAudio(readable, getBaseOptions(this.languageCode), token)
    const answer = await raceWithCancellationToken(request, () => {}, token)
    const channel = answer?.results?.channels?.[0]
    if (!channel) throw new Error(strings.errorMessage.transcriptionConnectionErrorGeneric)
    console.info('Deepgram response received, request_id:', answer.metadata?.request_id)
    const alternatives = channel.alternatives.map(alternative => alternative.words)
    return reportWords(alternatives, this.languageCode, this.resultCallbacks)
  }
}

async function transcribePrerecordedAudio(
  readable: ReadableStream<Uint8Array>,
  options: ListenOptions,
  token: CancelToken,
): Promise<Partial<PrerecordedResults> | null> {
  const headers = {
    Accept: 'application/json',
    Authorization: `Token ${await retrieveAccessToken()}`,
    'Content-Type': 'deepgram/audio+video',
  }
  const body = await readStream(readable, token)
  // Without a time limit: the answer begins only when all of the sound is recognised.
  const response = await fetch(getListenAddress(options), { method: 'POST', headers, body, signal: token })
  if (response.ok) return response.json()
  console.error(`Recognition was refused with status ${response.status}:`, await response.text())
  return null
}
