// Records the reading of a voice clone's script into memory. Nothing of it enters the project or reaches the disk.
import { err, ok, type Result } from 'neverthrow'
import { voiceCloneRecordingTimeLimitInSeconds } from '../foundation/constants'
import { getAudioContext } from '../foundation/media/audioContext'
import { Settings } from '../foundation/settings/Settings'
import { saveAudioSamplesToBlob } from '../model/project/sound/waveFile'
import { keepAwake } from './keepAwake'
import { AudioRecorder } from './microphone/AudioRecorder'
import { requestMicAccess } from './microphone/microphoneAccess'

/** Who starts one ends it, with `finishCloneCapture` or `abortCloneCapture`. At its time limit it stops by itself. */
export interface CloneCapture {
  readonly recorder: AudioRecorder
  readonly chunks: Float32Array[]
}

export async function startCloneCapture(
  chosenDeviceId?: string | null,
): Promise<Result<CloneCapture, 'no-mic-permission' | 'recorder-failed'>> {
  if (Settings.debugVoiceCloneMicrophoneFailure || !(await requestMicAccess()))
    return err('no-mic-permission')
  const deviceId = chosenDeviceId ?? Settings.inputDeviceId
  if (!deviceId) return err('recorder-failed')
  let recorder: AudioRecorder | undefined
  try {
    const context = getAudioContext()
    recorder = await AudioRecorder.open(context, {
      gainNode: new GainNode(context),
      deviceId,
      limitInSeconds: voiceCloneRecordingTimeLimitInSeconds,
    })
    const chunks: Float32Array[] = []
    recorder.onSamples = samples => chunks.push(samples.slice())
    recorder.start()
    keepAwake(true)
    void recorder.ended.then(() => keepAwake(false))
    return ok({ recorder, chunks })
  } catch (error) {
    void recorder?.stop()
    console.error('Voice clone recording failed', error)
    return err('recorder-failed')
  }
}

/** Answers a WAV file. Fails when the microphone was lost on the way: a part of the script would be missing. */
export async function finishCloneCapture({ recorder, chunks }: CloneCapture): Promise<Blob> {
  if ((await recorder.stop()) === 'failure') throw new Error('The microphone stopped during the recording')
  if (Settings.debugVoiceCloneRecordingFinishFailure) {
    throw new Error('Simulated voice clone recording finalization failure')
  }
  return saveAudioSamplesToBlob(concatSamples(chunks), recorder.sampleRate)
}

export async function abortCloneCapture({ recorder, chunks }: CloneCapture): Promise<void> {
  await recorder.stop()
  chunks.length = 0
}

function concatSamples(chunks: readonly Float32Array[]): Float32Array {
  const samples = new Float32Array(chunks.reduce((sum, chunk) => sum + chunk.length, 0))
  let offset = 0
  for (const chunk of chunks) {
    samples.set(chunk, offset)
    offset += chunk.length
  }
  return samples
}
