import type { VerboloProject } from '../../../model/project/VerboloProject'
import { getSectionItems, type ScriptSection } from '../../../model/transcript/sections/ScriptSection'
import type { Transcript } from '../../../model/transcript/Transcript'

/**
 * A title that is being typed. The document can change meanwhile, and then another scene may have this one's place
 * in the list and its start: the draft knows its scene by the words.
 */
export class TitleDraft {
  text: string
  private savedText: string
  private readonly project: VerboloProject
  private readonly section: ScriptSection
  private readonly transcript: Transcript

  constructor(project: VerboloProject, section: ScriptSection, title: string) {
    this.project = project
    this.section = section
    this.transcript = project.transcript
    this.text = this.savedText = title
  }

  /** The scene as it is now; none when it was deleted, or has become a part of another. */
  findSection(): ScriptSection | undefined {
    if (this.project.isDisposed) return undefined
    const { sections } = this.project.transcriptModel.sectionsModel
    if (sections.includes(this.section)) return this.section
    const own = new Set(getSectionItems(this.section).map(item => item.id))
    const known = new Set(this.transcript.items.map(item => item.id))
    const hasNoWordsOfOthers = ({ paragraphs }: ScriptSection) => {
      const { id } = paragraphs[0][0]
      return own.has(id) || !known.has(id)
    }
    const candidates = sections.filter(hasNoWordsOfOthers)
    return (
      candidates.find(section => getSectionItems(section).some(item => own.has(item.id))) ??
      // A recording has taken the place of all its words.
      candidates.find(({ startTime }) => startTime === this.section.startTime)
    )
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
