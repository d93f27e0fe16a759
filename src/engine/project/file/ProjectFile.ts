import type { FileAccess } from '../../media/FileAccess'
import type { Author, ProjectContent } from '../history/ProjectState'
import type { SourceTable } from '../sources/SourceTable'
import { writeProjectJson } from './writeProjectJson'

/** Writes a project as it is at the time of the call, with the name of who wrote it. */
export class ProjectFile {
  private readonly readContent: () => Omit<ProjectContent, 'author'>
  private readonly sources: SourceTable
  private readonly files: FileAccess
  private author: Author | null

  constructor(
    readContent: () => Omit<ProjectContent, 'author'>,
    sources: SourceTable,
    files: FileAccess,
    author: Author | null,
  ) {
    this.readContent = readContent
    this.sources = sources
    this.files = files
    this.author = author
  }

  get content(): ProjectContent {
    return { ...this.readContent(), author: this.author }
  }

  setAuthor(name: string, version: string, platform: string, projectFile?: string): void {
    this.author = { name, version, platform, projectFile }
  }

  async toJson(baseFolder: string): Promise<string> {
    return writeProjectJson(this.content, this.sources, baseFolder)
  }

  async save(path: string, baseFolder: string): Promise<void> {
    await this.files.replaceFile(path, await this.toJson(baseFolder))
  }

  /** In another program's layout. */
  async saveCopy(writeJson: typeof writeProjectJson, path: string, baseFolder: string): Promise<void> {
    await this.files.replaceFile(path, writeJson(this.content, this.sources, baseFolder))
  }
}
