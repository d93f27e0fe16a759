// A sample of a voice is generated once, and kept under a name made of all that shapes its sound.
import { err, ok, type Result } from 'neverthrow'
import { ttsPreviewDirectoryName } from '../../foundation/constants'
import { getAndCreateStoragePath } from '../../foundation/system/environment'
import { copyOrMoveFile, isFile, join, makeDirectorySafe } from '../../foundation/system/files'
import { RegisteredCancelToken } from '../../foundation/tasks/cancellation'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { createHashForString } from '../../foundation/values/hash'
import { generateId } from '../../foundation/values/ids'
import { replaceTextWithPronunciations } from '../../model/transcript/speech/replaceTextWithPronunciations'
import { isSpeechLanguageCode } from '../../resources/languages'
import { offerMissingVoices } from '../offerMissingVoices'
import { generateAudioFromText } from '../sentences/generateAudioFromText'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import { canceledError, generationError, type TtsError } from '../TtsError'

/** The path of the sample. Never throws. */
export async function generateSpeechPreview(
  config: TtsProviderConfig,
  text: string,
): Promise<Result<string, TtsError>> {
  const place = await getAndCreateStoragePath('appData')
    .map(appData => join(appData, ttsPreviewDirectoryName))
    .andThrough(makeDirectorySafe)
    .andThen(folder =>
      createFilePreviewHashAndTextForConfig(config, replaceTextWithPronunciations(text)).map(({ hash }) => ({
        folder,
        hash,
      })),
    )
  if (place.isErr()) return err({ type: 'Unknown', message: getErrorFromUnknown(place.error).message })

  const { folder, hash } = place.value
  const path = join(folder, `${hash}.wav`)
  try {
    if (await isFile(path)) {
      console.log(`Reusing existing speech preview file ${path}`)
      return ok(path)
    }
    // Another voice's sound would be played for this one ever after.
    if ((await offerMissingVoices([config], 'preview')) === 'cancel') {
      return err(canceledError('Preview canceled instead of downloading its voice'))
    }
    console.log('Generating new speech preview')
    // Under its own name, a file that was only half written would be played for ever.
    const written = await RegisteredCancelToken.with(token =>
      generateAudioFromText(text, folder, config, token, `partial-${generateId()}`, 'preview'),
    )
    if (written.isErr()) return written
    await copyOrMoveFile('move', written.value, path)
    console.log(`Using newly generated speech preview file ${path}`)
    return ok(path)
  } catch (error) {
    return err(generationError(getErrorFromUnknown(error).message))
  }
}

export function createFilePreviewHashAndTextForConfig(config: TtsProviderConfig, previewText: string) {
  const { language } = config.params
  if (!isSpeechLanguageCode(language))
    return err(new Error(`Generating preview - no preview text for language. ${language}`))
  return ok({
    previewText,
    hash: createHashForString(createDeterministicHashString({ ...config, previewText })),
  })
}

/** The same text whatever the order of the keys. */
export const createDeterministicHashString = (value: unknown) =>
  JSON.stringify(sortObjectKeysRecursively(value))

function sortObjectKeysRecursively(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(sortObjectKeysRecursively)
  if (typeof value !== 'object' || value === null) return value
  const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))
  return Object.fromEntries(entries.map(([key, member]) => [key, sortObjectKeysRecursively(member)]))
}
