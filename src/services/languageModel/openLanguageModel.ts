import { Endpoint } from './endpoint/Endpoint'
import { isModelNamed, readNamedModel } from './endpoint/namedModel'
import type { LanguageModel } from './LanguageModel'
import { ModelFailure } from './ModelFailure'
import { OwnModel } from './own/OwnModel'
import { findModelFile } from './own/ownModelFile'

export const hasLanguageModel = () => isModelNamed() || findModelFile() !== undefined

/** The server that the person has named, else the gateway's own model. */
export async function openLanguageModel(): Promise<LanguageModel> {
  if (isModelNamed()) return new Endpoint(await readNamedModel())
  const file = findModelFile()
  if (!file) throw new ModelFailure(501, 'no_language_model', 'There is no language model.')
  return new OwnModel(file)
}
