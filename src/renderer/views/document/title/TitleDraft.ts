import type { VerboloProject } from '../../../model/project/VerboloProject'
import { getSectionItems, type ScriptSection } from '../../../model/transcript/sections/ScriptSection'

/**
 * A title that is being typed. The document can change meanwhile, and then another scene may have this one's place
 * in the list and its start: the draft knows its scene by the words.
 */
export class TitleDraft {
  text: string
  private savedText: string
  private readonly oldText: string
  private readonly project: VerboloProject
  private readonly section: ScriptSection
  private readonly oldSections: readonly ScriptSection[]

  constructor(project: VerboloProject, section: ScriptSection, title: string) {
    this.project = project
    this.section = section
    this.oldSections = project.transcriptModel.sectionsModel.sections
    this.text = this.savedText = this.oldText = title
  }

  /** The scene as it is now; none when it was deleted, or has become a part of another. */
  findSection(): ScriptSection | undefined {
    if (this.project.isDisposed) return undefined
    const { sections } = this.project.transcriptModel.sectionsModel
    if (sections.includes(this.section)) return this.section
    const oldHomes = new Map(this.oldSections.flatMap(old => getSectionItems(old).map(({ id }) => [id, old])))
    // The words beside a cut get new ids, so a scene is known by the first that has kept its own.
    const origins = sections.map(section => {
      const kept = getSectionItems(section).find(({ id }) => oldHomes.has(id))
      return kept && oldHomes.get(kept.id)
    })
    if (origins.includes(this.section)) return sections[origins.indexOf(this.section)]
    // A recording may have replaced all its words.
    const index = this.oldSections.indexOf(this.section)
    return sections.length === this.oldSections.length && !origins[index] ? sections[index] : undefined
  }

  /** What was saved meanwhile goes with the next save. */
  giveUp(): void {
    this.text = this.oldText
  }

  /** An empty text or the default title removes the scene's own one. What changes nothing makes no undo step. */
  save(): void {
    if (this.text === this.savedText) return
    this.savedText = this.text
    const section = this.findSection()
    if (!section) return
    const { project } = this
    const { sectionsModel } = project.transcriptModel
    const defaultTitle = sectionsModel.getDefaultSectionTitle(
      section.startTime,
      project.metadata.getProjectLanguage(),
    )
    const title = this.text.trim() === defaultTitle ? '' : this.text.trim()
    if (title === (section.sectionTitle ?? '')) return
    project.update(() => {
      if (title) sectionsModel.addSectionTitleAtTime(section.startTime, title)
      else sectionsModel.removeSectionTitleAtTime(section.startTime)
    })
  }
}
