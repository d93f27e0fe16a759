import { spawnSync } from 'node:child_process'
import { findFfmpeg } from '../../../engine/node/findFfmpeg'
import {
  generativeAudioPaths,
  type TtsSpeechRequest,
  type TtsStreamRecord,
} from '../../../protocols/generativeAudio'
import type { TestServices } from '../../testing/startTestServices'

/** The least that speaks the protocol, for tests and measurements of the service alone. */
export async function askToSpeak(services: TestServices, request: Partial<TtsSpeechRequest>) {
  const body = JSON.stringify({ provider: 'microsoft', voiceId: '', languageCode: 'en', ...request })
  const response = await services.fetch(generativeAudioPaths.speech, { method: 'POST', body })
  if (!response.ok) throw new Error(`${response.status} ${await response.text()}`)
  const lines = (await response.text()).split('\n').filter(Boolean)
  const records = lines.map((line): TtsStreamRecord => JSON.parse(line))
  return {
    bytes: Buffer.concat(records.map(({ audio = '' }) => Buffer.from(audio, 'base64'))),
    alignments: records.flatMap(({ alignment }) => alignment ?? []),
  }
}

/** To one channel of 16-bit samples. `input` describes a sound that has no header. */
export function decodeSound(bytes: Uint8Array, sampleRate: number, input: string[] = []): Int16Array {
  const output = ['-ar', `${sampleRate}`, '-ac', '1', '-f', 's16le', 'pipe:1']
  const options = { input: bytes, maxBuffer: 2 ** 28 }
  const { status, stdout } = spawnSync(findFfmpeg(), [...input, '-i', 'pipe:0', ...output], options)
  if (status !== 0) throw new Error('Unable to decode audio data')
  return new Int16Array(new Uint8Array(stdout).buffer)
}
