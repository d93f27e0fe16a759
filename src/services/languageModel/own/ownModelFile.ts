import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { isAbsolute, join } from 'node:path'
import { getModelCache } from '../../models/installedModels'

/** What is fetched where the person has chosen nothing. */
export const standardModel = {
  name: 'mistralai/Ministral-3-3B-Instruct-2512-GGUF',
  file: 'Ministral-3-3B-Instruct-2512-Q4_K_M.gguf',
  sha256: '9ed150d4367e68df0ac8e1540f6ddc65b42d0ee26378329d1ecbca60f93fc5f8',
} as const

export const getStandardFolder = () => join(getModelCache(), standardModel.name)

/** VERBOLO_LANGUAGE_MODEL_FILE holds a GGUF file or "none". */
export const isModelFileChosen = () => Boolean(process.env.VERBOLO_LANGUAGE_MODEL_FILE)

export function findModelFile(): string | undefined {
  const wish = process.env.VERBOLO_LANGUAGE_MODEL_FILE
  if (wish === 'none') return undefined
  const own = wish && (isAbsolute(wish) ? wish : join(homedir(), wish.replace(/^~/, '')))
  const file = own || join(getStandardFolder(), standardModel.file)
  return existsSync(file) ? file : undefined
}
