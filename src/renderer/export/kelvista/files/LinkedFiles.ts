import { fileNames } from '../../../foundation/constants'
import {
  dirname,
  join,
  readFile,
  toBackwardCompatibleFilepath,
  toVerboloAssetFilepath,
  unlinkIfExists,
  writeFile,
} from '../../../foundation/system/files'
import type { KelvistaModel } from '../../../model/project/engine/KelvistaModel'
import { makeRoom } from '../../../model/project/files/linksOfOthers'
import type { VerboloProject } from '../../../model/project/VerboloProject'

/**
 * What a saved project keeps for the video editor, where the project lay when this was made. The names are our own and
 * not those in the metadata: somebody else's project could name one of its recordings there.
 */
export class LinkedFiles {
  readonly projectFile: string
  readonly folder: string
  readonly backwardCompatibleFile: string
  readonly assetFile: string
  readonly payloadFile: string
  readonly editListFile: string
  private readonly temporaryEditListFile: string

  constructor({ fileOnDisk, storageDirectory }: VerboloProject) {
    if (!fileOnDisk || !storageDirectory) throw new Error('Project must be saved')
    const names = fileNames.kelvistaSync
    this.projectFile = fileOnDisk
    this.folder = storageDirectory
    this.backwardCompatibleFile = toBackwardCompatibleFilepath(fileOnDisk)
    this.assetFile = toVerboloAssetFilepath(fileOnDisk)
    this.payloadFile = join(storageDirectory, names.payloadFile)
    this.editListFile = join(storageDirectory, names.editListFile)
    this.temporaryEditListFile = join(storageDirectory, names.tempEditListFile)
  }

  async writeBackwardCompatibleCopy(model: KelvistaModel): Promise<void> {
    await makeRoom(this.backwardCompatibleFile)
    await model.saveBackwardCompatibleProject(
      this.backwardCompatibleFile,
      dirname(this.backwardCompatibleFile),
    )
  }

  async writeAsset(model: KelvistaModel): Promise<void> {
    await makeRoom(this.assetFile)
    await model.saveVerboloAssetFile(this.assetFile, dirname(this.assetFile))
  }

  /** The video editor gets it with `publishEditList`, once the media that it describes are there. */
  prepareEditList(model: KelvistaModel): Promise<void> {
    return writeEditList(this.temporaryEditListFile, model)
  }

  async publishEditList(): Promise<void> {
    await writeInPlace(this.editListFile, await readFile(this.temporaryEditListFile))
    await unlinkIfExists(this.temporaryEditListFile)
  }
}

export async function writeEditList(file: string, model: KelvistaModel): Promise<void> {
  await makeRoom(file)
  model.saveEditList(file)
}

/** Not by renaming: the video editor keeps an eye on the file itself. */
async function writeInPlace(file: string, text: string): Promise<void> {
  await makeRoom(file)
  await writeFile(file, text)
}

export const writeJson = (file: string, content: unknown) => writeInPlace(file, JSON.stringify(content))
