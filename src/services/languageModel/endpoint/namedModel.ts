import { open } from 'node:fs/promises'
import { homedir } from 'node:os'
import type { ModelFault } from '../../../protocols/languageModel'
import { ModelFailure } from '../ModelFailure'

/** The chat-completion endpoint that the person has named: the only place outside to which text is sent. */
export interface NamedModel {
  readonly address: URL
  readonly name: string
  readonly key?: string
}

const setupFailure = (code: ModelFault, message: string) => new ModelFailure(501, code, message)

export const isModelNamed = () => Boolean(process.env.VERBOLO_LANGUAGE_MODEL_URL)

/** The key is read for every request, so a file that was mended or renewed counts at once. */
export async function readNamedModel(): Promise<NamedModel> {
  const {
    VERBOLO_LANGUAGE_MODEL_URL: base = '',
    VERBOLO_LANGUAGE_MODEL: name,
    VERBOLO_LANGUAGE_MODEL_KEY_FILE: keyFile,
  } = process.env
  const address = URL.parse(base)
  if (!name || !address || !/^https?:$/.test(address.protocol)) {
    throw setupFailure('no_language_model', 'The language model is not named with its http or https address.')
  }
  // Providers give the address with or without this end.
  address.pathname = `${address.pathname.replace(/(\/chat\/completions)?\/*$/, '')}/chat/completions`
  return { address, name, key: keyFile ? await readKey(keyFile) : undefined }
}

async function readKey(path: string): Promise<string> {
  // Not even the path is told: somebody may have put the key itself in its place.
  const refuse = (reason: string): never => {
    throw setupFailure('unusable_key_file', `The key file of the language model ${reason}.`)
  }
  const unreadable = () => refuse("can't be read")
  await using file = await open(path.replace(/^~(?=[/\\])/, homedir)).catch(unreadable)
  // Windows has no such bits. There a file in the home folder is the user's alone.
  if (process.platform !== 'win32' && (await file.stat()).mode & 0o077) refuse('is open to other users')
  const key = (await file.readFile('utf8').catch(unreadable)).trim()
  return /^[!-~]+$/.test(key) ? key : refuse('must hold the key and nothing else')
}
