import { err, ok, type Result } from 'neverthrow'
import { reportErrorAsWarning } from '../../foundation/cloud/reporting/reportErrorAsWarning'
import type { TypedScene } from '../../model/project/edits/WordEdits'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { getParagraphText, hasWords, type ScriptSection } from '../../model/transcript/sections/ScriptSection'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { strings } from '../../resources/strings'
import type { ModalWork } from '../ModalWork'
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
  work: ModalWork,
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
        // The new words are marked with it. The page adopts it when all is written.
        project.metadata.setMetaValue('projectLanguage', language, true)
        writeScenes(project, scenes.value)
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

  const paragraphs = await translate(sections.flatMap(section => section.paragraphs.map(getTextToTranslate)))
  if (paragraphs.isErr()) return err(paragraphs.error)
  if (paragraphs.value.length === 0) return err(strings.translation.errors.failedToReadTranslations)
  const titles = await translate(sections.flatMap(section => section.sectionTitle || []))
  return titles.map(titles =>
    sections.map(section => ({
      section,
      paragraphs: paragraphs.value
        .splice(0, section.paragraphs.length)
        .map(text => text.replace(/\s+/g, ' ').trim()),
      title: section.sectionTitle ? titles.shift() : undefined,
    })),
  )
}

/** Without the "[...]" that stands for sound whose words nobody knows. */
const getTextToTranslate = (paragraph: readonly TranscriptItem[]) =>
  getParagraphText(paragraph.filter(item => item.isTranscribed))

function writeScenes(project: VerboloProject, translated: readonly TranslatedScene[]): void {
  const { editRate, metadata, transcriptModel } = project
  const { sectionsModel } = transcriptModel
  const scenes = translated.map(({ section, paragraphs, title }) => {
    const data = sectionsModel.getSectionKeyframeDataAtTime(section.startTime)
    return { section, paragraphs, data: { ...data, ttsData: undefined, sectionTitle: title } }
  })
  if (!metadata.continuousEditing()) {
    replaceScenes(project, scenes)
    return
  }
  // The video editor's timeline hangs on this sound. Paragraph by paragraph, the words stay near what they translate.
  const lang = metadata.getSpeechLocale()
  for (const { section, paragraphs, data } of scenes) {
    paragraphs.forEach((text, index) => {
      const words = section.paragraphs[index].map(item => item.modifiedCopy({ lang }).asFullMatch())
      if (text) transcriptModel.replaceWordsWithInterpolatedBoundaries(words, text, editRate)
    })
    sectionsModel.modifySectionAtTime(section.startTime, data)
  }
}

/** Music, a silent film and the like stay: no text would take their place. */
function replaceScenes(
  { durationEditTime, transcriptModel: { sectionsModel }, wordEdits }: VerboloProject,
  scenes: readonly (TypedScene & { section: ScriptSection })[],
): void {
  const isWordlessMedia = ({ section }: { section: ScriptSection }) =>
    !hasWords(section) &&
    !(sectionsModel.isAllSilence(section) && !sectionsModel.sectionHasVisual(section.startTime))
  // From the end, so that the times of the scenes before stay true.
  let end = durationEditTime
  let rest = scenes
  while (rest.length > 0) {
    const keptIndex = rest.findLastIndex(isWordlessMedia)
    const typed = rest.slice(keptIndex + 1)
    if (typed.length > 0) wordEdits.overwriteScript(typed, typed[0].section.startTime, end)
    if (keptIndex === -1) return
    const kept = rest[keptIndex]
    sectionsModel.modifySectionAtTime(kept.section.startTime, kept.data)
    end = kept.section.startTime
    rest = rest.slice(0, keptIndex)
  }
}
