import type { ListenOptions, PrerecordedResults } from '../../../../protocols/listen'
import { type CancelToken, raceWithCancellationToken } from '../../../foundation/tasks/cancellation'
import { strings } from '../../../resources/strings'
import { getBaseOptions, getListenAddress, retrieveAccessToken } from '../deepgramRequests'
import { PipeRecognizer } from './PipeRecognizer'

/** It sends the sound in one request, whose answer has the words. */
export async function makeDeepgramPipeRecognizer(languageCode: string): Promise<PipeRecognizer> {
  // Fails now, before anybody has encoded sound for it.
  await retrieveAccessToken()
  console.info('Creating DeepgramPipeRecognizer')
  return new PipeRecognizer(languageCode, async (sound, token) => {
    const request = transcribePrerecordedAudio(sound, getBaseOptions(languageCode), token)
    const answer = await raceWithCancellationToken(request, () => {}, token)
    const channel = answer?.results?.channels?.[0]
    if (!channel) throw new Error(strings.errorMessage.transcriptionConnectionErrorGeneric)
    console.info('Deepgram response received, request_id:', answer.metadata?.request_id)
    return channel.alternatives.map(alternative => alternative.words)
  })
}

async function transcribePrerecordedAudio(
  body: Blob,
  options: ListenOptions,
  token: CancelToken,
): Promise<Partial<PrerecordedResults> | null> {
  const headers = {
    Accept: 'application/json',
    Authorization: `Token ${await retrieveAccessToken()}`,
    'Content-Type': 'deepgram/audio+video',
  }
  // Without a time limit: the answer begins only when all of the sound is recognised.
  const response = await fetch(getListenAddress(options), { method: 'POST', headers, body, signal: token })
  if (response.ok) return response.json()
  console.error(`Recognition was refused with status ${response.status}:`, await response.text())
  return null
}
