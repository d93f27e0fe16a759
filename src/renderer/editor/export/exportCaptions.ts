import { existsAndHasAccess, writeFile } from '../../foundation/system/files'
import { warnOverwrite } from '../files/questions'
import type { ProjectEditor } from '../ProjectEditor'

/** "talk.srt" becomes "talk_en.srt": the chosen name is only what the files of all languages have in common. */
const toCaptionFile = (file: string, language: string) => `${file.replace(/\.srt$/i, '')}_${language}.srt`

/** Writes the captions of the whole project, one file for each language. Throws when one can't be written. */
export async function exportCaptions(
  { project, exporting }: ProjectEditor,
  file: string,
  languages: readonly string[],
): Promise<void> {
  const projectLanguage = project.metadata.getProjectLanguage()
  for (const language of languages) {
    if (language !== projectLanguage) throw new Error(`Captions can't be translated to "${language}" yet`)
    const text = exporting.getSRTText(...exporting.getExportExtent('all'), false)
    const target = toCaptionFile(file, language)
    // The save dialog has asked about another name.
    if (!(await existsAndHasAccess(target)) || (await warnOverwrite(target))) await writeFile(target, text)
  }
}
