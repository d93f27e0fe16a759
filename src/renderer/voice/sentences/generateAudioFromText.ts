import { err, ok, type Result } from 'neverthrow'
import { join } from '../../foundation/system/files'
import type { CancelToken } from '../../foundation/tasks/cancellation'
import { generateSpeech } from '../speech/generateSpeech'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import { type TtsError, toGenerationError } from '../TtsError'
import { logMediaGeneration, type TtsAction } from './logMediaGeneration'
import { writeAudioFile } from './writeAudioFile'

/** Speaks a text into one file, whose name is given without its extension. Gives the file's path; never throws. */
export async function generateAudioFromText(
  text: string,
  storageFolder: string,
  config: TtsProviderConfig,
  cancelToken: CancelToken,
  outFileName: string,
  action: TtsAction,
): Promise<Result<string, TtsError>> {
  const report = (status: 'completed' | 'failed') => logMediaGeneration(action, status, 0, 0, 0, config)
  const speech = await generateSpeech(text, config, cancelToken)
  if (speech.isErr()) {
    report('failed')
    return err(speech.error)
  }
  try {
    const file = join(storageFolder, `${outFileName}.${speech.value.audioFormat}`)
    await writeAudioFile(file, speech.value)
    report('completed')
    return ok(file)
  } catch (error) {
    report('failed')
    return err(toGenerationError(error, 'Failed generating'))
  }
}
