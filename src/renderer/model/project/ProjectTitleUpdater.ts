import { maxProjectNameLength } from '../../foundation/constants'
import { getFileNameWithoutExtension, shortenFileName } from '../../foundation/system/files'
import { strings } from '../../resources/strings'
import type { Transcript } from '../transcript/Transcript'
import type { ProjectMetadata } from './metadata/ProjectMetadata'
import type { ProjectHost } from './ProjectHost'

const maxWordCount = 5

interface NamedProject {
  name: string | null
  readonly fileOnDisk: string | null
  readonly transcript: Transcript
  readonly metadata: Pick<ProjectMetadata, 'getMeta'>
  readonly host: ProjectHost | null
  isDirty(): boolean
}

/** Names a project until it is saved, after its sound and its first words, and keeps the window's title up to date. */
export class ProjectTitleUpdater {
  private readonly project: NamedProject
  /** The media file that the project was made from. */
  originalSourceFile = ''

  constructor(project: NamedProject) {
    this.project = project
  }

  appendTranscriptPartForProjectName(name: string): string {
    let separator = name ? ' - ' : ''
    let wordCount = 0
    for (const item of this.project.transcript.items) {
      if (wordCount === maxWordCount || name.length >= maxProjectNameLength) break
      if (!item.isValid || item.isPunctuation) continue
      const longerName = name + separator + item.displayText
      if (longerName.length > maxProjectNameLength) break
      name = longerName
      separator = ' '
      wordCount++
    }
    return name
  }

  updateProjectName(): void {
    if (this.project.fileOnDisk) return
    const originalName = this.project.metadata.getMeta('kvbOriginalName')
    this.project.name = originalName
      ? toProjectName(originalName)
      : this.appendTranscriptPartForProjectName(toProjectName(this.originalSourceFile))
  }

  updateProjectNameAndTitle(): void {
    this.updateProjectName()
    const { name } = this.project
    const fileOnDisk = this.project.fileOnDisk ?? ''
    const isDirty = this.project.isDirty()
    const state = fileOnDisk ? isDirty && strings.editedLabel : strings.unsavedLabel
    const title = name && state ? `${name} - ${state}` : name || strings.untitledProject
    this.project.host?.showTitle(fileOnDisk, title, isDirty)
  }
}

const toProjectName = (path: string) =>
  shortenFileName(getFileNameWithoutExtension(path), maxProjectNameLength)
