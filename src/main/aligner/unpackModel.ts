import { mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { getAlignerFileNames } from '../../protocols/alignerModels'

/**
 * Takes only the model's files, by their known names, so no entry of an archive decides where something is written.
 * They are put beside the folder first: a model that is there is whole.
 */
export async function unpackModel(archive: Uint8Array, model: string, folder: string): Promise<void> {
  const { unzipSync } = await import('fflate')
  const names: readonly string[] = getAlignerFileNames(model)
  const files = unzipSync(archive, { filter: entry => names.includes(entry.name) })
  const unfinished = `${folder}.partial`
  const remove = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 5 })
  try {
    await mkdir(unfinished, { recursive: true })
    for (const name of names) {
      if (!files[name]) throw new Error(`The archive of ${model} lacks ${name}`)
      await writeFile(join(unfinished, name), files[name], { flush: true })
    }
    await remove(folder)
    await rename(unfinished, folder)
  } finally {
    await remove(unfinished)
  }
}
