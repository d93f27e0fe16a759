import { err, ok, type Result } from 'neverthrow'
import { reportErrorAsWarning } from '../../foundation/cloud/reporting/reportErrorAsWarning'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { getParagraphText, type ScriptSection } from '../../model/transcript/sections/ScriptSection'
import { strings } from '../../resources/strings'
import type { LanguageWork } from '../LanguageWork'
import { updateWholly, watchScenes } from '../projectChanges'
import { translationCancelled, translationProviderError } from './TranslationRequest'
import { translateText } from './translateText'

const timeout = 30_000

interface TranslatedScene {
  section: ScriptSection
  /** One for each of the scene's. */
  paragraphs: string[]
  title: string | undefined
}

/** Turns script and titles into the language, in one undo step. Nothing is written until all of it has come back. */
export function translateProject(
  project: VerboloProject,
  language: string,
  work: LanguageWork,
): Promise<Result<void, string>> {
  const assertUnchanged = watchScenes(project)
  return work.run(strings.translation.progressMessage, async token => {
    try {
      const scenes = await translateScenes(project.transcriptModel.sectionsModel.sections, language, token)
      if (token.aborted) return err(translationCancelled)
      if (scenes.isErr()) {
        void reportErrorAsWarning(scenes.error)
        return err(scenes.error)
      }
      assertUnchanged()
      updateWholly(project, () => {
        // From the end, so that the starts of the earlier ones hold.
        for (const scene of scenes.value.toReversed()) writeScene(project, scene)
        project.metadata.setProjectLanguage(language)
      })
      return ok()
    } catch (error) {
      console.error('Unable to translate the project:', error)
      void reportErrorAsWarning(error)
      return err(translationProviderError)
    }
  })
}

async function translateScenes(
  sections: readonly ScriptSection[],
  language: string,
  signal: AbortSignal,
): Promise<Result<TranslatedScene[], string>> {
  async function translate(text: string[]): Promise<Result<string[], string>> {
    if (text.length === 0) return ok([])
    const result = await translateText({ text, targetLanguages: [language], timeout }, signal)
    return result.andThen(translations => {
      const list = translations.get(language) ?? []
      const isWhole = text.every((original, index) => !original.trim() || list[index]?.trim())
      return isWhole ? ok(list) : err(strings.translation.errors.failedToReadTranslations)
    })
  }

  const paragraphs = await translate(sections.flatMap(section => section.paragraphs.map(getParagraphText)))
  if (paragraphs.isErr()) return err(paragraphs.error)
  if (paragraphs.value.length === 0) return err(strings.translation.errors.failedToReadTranslations)
  const titles = await translate(sections.flatMap(section => section.sectionTitle || []))
  return titles.map(titles =>
    sections.map(section => ({
      section,
      paragraphs: paragraphs.value.splice(0, section.paragraphs.length).map(text => text.trim()),
      title: section.sectionTitle ? titles.shift() : undefined,
    })),
  )
}

function writeScene(project: VerboloProject, { section, paragraphs, title }: TranslatedScene): void {
  const { editRate, transcriptModel, wordEdits } = project
  const { sectionsModel } = transcriptModel
  const data = sectionsModel.getSectionKeyframeDataAtTimeDeepCopy(section.startTime)
  if (project.metadata.continuousEditing()) {
    // The video editor's timeline hangs on this sound. Paragraph by paragraph, the words stay near what they translate.
    paragraphs.forEach((text, index) => {
      const words = section.paragraphs[index].map(item => item.asFullMatch())
      if (text) transcriptModel.replaceWordsWithInterpolatedBoundaries(words, text, editRate)
    })
  } else {
    wordEdits.overwriteSectionText(section.startTime, paragraphs.filter(Boolean).join('\n'))
  }
  sectionsModel.modifySectionAtTime(section.startTime, { ...data, ttsData: undefined, sectionTitle: title })
}
