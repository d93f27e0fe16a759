// Where the local aligner's models lie. The main process installs them, and the page hands them to the engine.
import { getAlignerFileNames } from '../../protocols/alignerModels'
import { forcedAlignerConfig } from '../foundation/constants'
import { getPath } from '../foundation/messages/systemRequests'
import { requireAlignerModel } from '../foundation/settings/alignerLanguages'
import { join } from '../foundation/system/files'

async function getAlignerBasePath(): Promise<string> {
  const userData = await getPath('userData')
  if (userData.isErr()) throw new Error('Failed to get user data path')
  return join(userData.value, forcedAlignerConfig.localDirectoryName)
}

export const getAlignerModelsDirectoryPath = async (modelName: string) =>
  join(await getAlignerBasePath(), forcedAlignerConfig.modelsDirectoryName, modelName)

/** The eight files, in the order in which the aligner takes them. */
export async function getAlignerConfigPathsForModel(modelName: string): Promise<string[]> {
  const folder = await getAlignerModelsDirectoryPath(modelName)
  return getAlignerFileNames(modelName).map(name => join(folder, name))
}

export const getAlignerConfigPathsForLanguageCode = async (code: string) =>
  getAlignerConfigPathsForModel(requireAlignerModel(code))
