import type { GenerateVoiceoverInput } from '../../../../cli/invocation'
import { getMessage } from '../../../../cli/response'
import { readDocument, readFile } from '../../../foundation/system/files'
import { replaceTextWithPronunciations } from '../../../model/transcript/speech/replaceTextWithPronunciations'
import { parsePronunciationDictionary } from '../../../voice/pronunciations/pronunciationDictionary'

/** The narration of a voice-over, from its options and the files that they name. */
export async function resolveText(input: GenerateVoiceoverInput): Promise<string> {
  const text = input.textFile ? await readOptionFile('text-file', input.textFile, readDocument) : input.text
  // Mere blanks would erase a scene and put nothing in its place.
  if (!text?.trim()) throw new Error('Text is required; provide --text or --text-file')
  if (!input.pronunciationsFile) return text
  const dictionary = await readOptionFile('pronunciations', input.pronunciationsFile)
  return replaceTextWithPronunciations(text, parseDictionary(dictionary))
}

function parseDictionary(text: string) {
  try {
    return parsePronunciationDictionary(text, 'Invalid pronunciation dictionary format')
  } catch (error) {
    throw new Error(
      `--pronunciations must be a JSON array of {"source":"...","replacement":"..."} entries: ${getMessage(error)}`,
    )
  }
}

function readOptionFile(option: string, path: string, read = readFile): Promise<string> {
  return read(path).catch(error => {
    throw new Error(`Unable to read --${option} ${JSON.stringify(path)}: ${getMessage(error)}`)
  })
}
