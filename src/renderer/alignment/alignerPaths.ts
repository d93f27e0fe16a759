// Where the local aligner's models lie. The main process installs them, and the page hands them to the engine.
import { getAlignerFileNames } from '../../protocols/alignerModels'
import { forcedAlignerConfig } from '../foundation/constants'
import { getPath } from '../foundation/messages/systemRequests'
import { join } from '../foundation/system/files'

export async function getAlignerModelsDirectoryPath(modelName: string): Promise<string> {
  const userData = await getPath('userData')
  if (userData.isErr()) throw new Error('Failed to get user data path')
  const { localDirectoryName, modelsDirectoryName } = forcedAlignerConfig
  return join(userData.value, localDirectoryName, modelsDirectoryName, modelName)
}

/** The eight files, in the order in which the aligner takes them. */
export async function getAlignerConfigPathsForModel(modelName: string): Promise<string[]> {
  const folder = await getAlignerModelsDirectoryPath(modelName)
  return getAlignerFileNames(modelName).map(name => join(folder, name))
}
