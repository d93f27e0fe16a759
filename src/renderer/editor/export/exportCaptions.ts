import type { ModalWork } from '../../ai/ModalWork'
import { tell, withCause } from '../../ai/modelDialogs'
import { offerLanguageModel } from '../../ai/offerLanguageModel'
import { slidingWindows, splitForTranslation } from '../../ai/translation/captionWindows'
import { translationCancelled } from '../../ai/translation/TranslationRequest'
import { translateCaptions } from '../../ai/translation/translateCaptions'
import { existsAndHasAccess, writeWholeFile } from '../../foundation/system/files'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'
import { warnOverwrite } from '../files/questions'
import type { Exporting } from './Exporting'

/**
 * "talk.srt" becomes "talk_en.srt": the chosen name is only what the files of all languages have in common. Whoever
 * chooses the "talk_en.srt" of an earlier export wants to replace it.
 */
function nameCaptionFiles(file: string, languages: readonly string[]): (language: string) => string {
  const name = file.replace(/\.srt$/i, '')
  const chosen = languages.find(language => name.endsWith(`_${language}`))
  const common = chosen ? name.slice(0, -chosen.length - 1) : name
  return language => `${common}_${language}.srt`
}

export interface ExportHost {
  readonly project: VerboloProject
  readonly exporting: Exporting
  readonly languageWork: ModalWork
}

/**
 * Writes the captions of the whole project, one file for each language. When the translation fails, that is shown and
 * the project's own language is still written. Gives the files that were written. Throws when there is nothing to write,
 * or a file can't be written.
 */
export async function exportCaptions(
  { project, exporting, languageWork }: ExportHost,
  file: string,
  languages: readonly string[],
): Promise<string[]> {
  const { duration, metadata, transcript, transcriptModel } = project
  const projectLanguage = metadata.getProjectLanguage()
  const targets = languages.filter(language => language !== projectLanguage)
  const range = exporting.getExportExtent('all')
  const sentences = splitForTranslation(transcript.findWordsEditTime(...range, true))
  const windows = slidingWindows(transcriptModel, sentences)
  // Before any wait, after which another project may be open.
  const ownText = languages.includes(projectLanguage) ? exporting.getSRTText(...range, false) : undefined

  let texts = new Map<string, string>()
  if (targets.length > 0) {
    if ((await offerLanguageModel()) === 'cancel') return []
    const translated = await languageWork.run(strings.exportingCaptions, token =>
      translateCaptions(windows, targets, duration, token),
    )
    if (translated.isOk()) texts = translated.value
    else if (translated.error === translationCancelled) return []
    else await showTranslationFailure(targets, translated.error)
  }
  if (ownText !== undefined) texts.set(projectLanguage, ownText)

  const written: string[] = []
  const toCaptionFile = nameCaptionFiles(file, languages)
  for (const [language, text] of texts) {
    const target = toCaptionFile(language)
    // The save dialog has asked about the chosen name alone.
    if (target !== file && (await existsAndHasAccess(target)) && !(await warnOverwrite(target))) continue
    await writeWholeFile(target, text)
    written.push(target)
  }
  return written
}

function showTranslationFailure(languages: readonly string[], error: string): Promise<void> {
  const names = languages.map(language => strings.translationLanguageDisplayStrings[language]).join(', ')
  const { exportCaptionsTitle, exportCaptions } = strings.errorMessage
  return tell(exportCaptionsTitle, withCause(exportCaptions(names), error))
}
