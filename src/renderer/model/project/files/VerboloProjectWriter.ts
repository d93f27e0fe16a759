import { err, ok, type Result } from 'neverthrow'
import type { CancelToken } from '../../../foundation/cancellation'
import { dottedExtension, fileExtensions } from '../../../foundation/constants'
import { basename, dirname, join, makeDirectory, unlinkIfExists } from '../../../foundation/files'
import { isMac } from '../../../foundation/nodeShim'
import { channelFeatures } from '../../../foundation/settings/featureSwitches'
import type { ExportSettings } from '../ExportSettings'
import type { ProgressCallback } from '../ProjectExporter'
import type { VerboloProject } from '../VerboloProject'
import { explainFileError } from './explainFileError'
import { gatherMedia } from './gatherMedia'
import { copyMediaFile, findFreePath } from './mediaFiles'

/** What happens to media outside of the project's folder. */
export type FileOperation = 'copy' | 'move' | 'none'

export interface ProjectWriteError {
  reason: 'no-project-path' | 'corrupt-project' | 'write-error'
  message: string
  innerError?: Error
}

const goldenSampleFormat: ExportSettings = {
  format: 'wav',
  options: { bitResolution: '16', sampleRate: 48_000, channels: 2 },
}

const noProjectPath = 'Cannot write project with no project file path'

/** Two writes at once would write into one unfinished file, or name media that the other one moves. */
const lastWrites = new WeakMap<VerboloProject, Promise<unknown>>()

/** Projects whose media are not all in their folder, because a write failed. The next save finishes the work. */
const unfinishedOperations = new WeakMap<VerboloProject, 'copy' | 'move'>()

/** Writes a project to its file, to a new place, or to a backup. The old file stays until the new one is whole. */
export class VerboloProjectWriter {
  private readonly project: VerboloProject
  private readonly fileOp: FileOperation

  constructor(project: VerboloProject, fileOp: FileOperation) {
    this.project = project
    this.fileOp = fileOp
  }

  /**
   * Gives the state that was written, for `updateSavedTimeStamp`: edits go on meanwhile. Without a path it writes the
   * project's own file. Throws when a file can't be copied or written.
   */
  write(projectFilePath?: string): Promise<Result<number, ProjectWriteError>> {
    const lastWrite = lastWrites.get(this.project) ?? Promise.resolve()
    const write = lastWrite.then(() => this.writeNow(projectFilePath))
    lastWrites.set(
      this.project,
      write.catch(() => {}),
    )
    return write.catch(error => {
      throw explainFileError(error)
    })
  }

  private async writeNow(projectFilePath?: string): Promise<Result<number, ProjectWriteError>> {
    const { project } = this
    const target = projectFilePath ?? project.fileOnDisk
    if (!target) return err({ reason: 'no-project-path', message: noProjectPath })
    if (this.fileOp !== 'none') unfinishedOperations.set(project, this.fileOp)

    const check = await project.validateProjectDataIntegrity()
    if (check.isErr()) console.warn('The project can’t be read back, so its file stays as it is', check.error)
    try {
      await this.makeFolders(target)
    } catch (error) {
      const message = 'Could not create project paths for project write operation'
      return err({ reason: 'write-error', message, innerError: explainFileError(error) })
    }
    if (check.isErr()) {
      await this.save(`${target}.error`)
      return err({ reason: 'corrupt-project', message: check.error })
    }

    const moved = target === project.fileOnDisk ? await this.gatherMedia() : []
    const savedState = await this.save(target)
    await Promise.all(moved.map(unlinkIfExists))
    return ok(savedState)
  }

  private async makeFolders(target: string): Promise<void> {
    const { project } = this
    for (const folder of [project.getProjectBaseDirectory(), dirname(target), project.storageDirectory]) {
      if (folder) await makeDirectory(folder)
    }
  }

  private async gatherMedia(): Promise<string[]> {
    const operation = unfinishedOperations.get(this.project)
    if (!operation) return []
    this.logSources('Original Sources: ')
    const moved = await gatherMedia(this.project, operation)
    this.logSources('Updated Sources: ')
    unfinishedOperations.delete(this.project)
    return moved
  }

  private logSources(title: string): void {
    if (channelFeatures.enableDebugMode) console.debug(title, this.project.audioModel.getSources())
  }

  private async save(file: string): Promise<number> {
    const { project } = this
    project.audioModel.setAuthorVersionInfo()
    // The engine takes the project's content as the save begins.
    const savedState = project.lastModified
    await project.audioModel.save(file, this.getBaseFolder(file))
    console.info('Wrote: ', file)
    return savedState
  }

  /** Media paths are relative in the project's folder and its backups, and whole in a file anywhere else. */
  private getBaseFolder(file: string): string {
    const folder = this.project.getProjectBaseDirectory()
    return folder && [dirname(file), dirname(dirname(file))].includes(folder) ? folder : ''
  }

  /** For comparing the sound of two versions: a folder with the project, its media, and what it sounds like. */
  async writeGoldenSampleTestFolder(
    testProjectPath: string,
    onProgress?: ProgressCallback,
    cancelToken?: CancelToken,
  ): Promise<Result<void, string>> {
    const { audioModel, fileOnDisk, name: projectName, durationEditTime } = this.project
    if (!fileOnDisk) return err(noProjectPath)
    const extension = dottedExtension(fileExtensions.nvxproj)
    const name = basename(testProjectPath, extension)
    const folder = join(dirname(testProjectPath), name)
    const soundFile = join(folder, `${projectName}-${isMac ? 'mac' : 'win'}.wav`)
    await makeDirectory(folder)

    const copies = new Map<string, string>()
    try {
      for (const source of audioModel.getSources()) {
        const copy = await findFreePath(folder, basename(source), [])
        await copyMediaFile(source, folder, copy)
        copies.set(source, copy)
        audioModel.updateSourcePath(source, copy)
      }
      await audioModel.exportAudio(
        soundFile,
        0,
        durationEditTime,
        goldenSampleFormat,
        onProgress,
        cancelToken,
      )
      await audioModel.save(join(folder, name + extension), folder)
    } finally {
      // The open project must not depend on a folder of samples.
      for (const [source, copy] of copies) audioModel.updateSourcePath(copy, source)
    }
    return ok(undefined)
  }
}
