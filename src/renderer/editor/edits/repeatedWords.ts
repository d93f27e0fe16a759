import { Settings } from '../../foundation/settings/Settings'
import { updateRepeatWordsInTranscript } from '../../model/project/edits/findRepeatPhrases'
import { ignoreRepeatedWords } from '../../model/project/edits/ignoredRepeats'
import type { VerboloProject } from '../../model/project/VerboloProject'

/** The selected words were meant to be said twice, here. */
export function ignoreFillerWord(project: VerboloProject): void {
  const selectedIds = project.selectionManager.getSelectedWords().map(item => item.id)
  if (selectedIds.length === 0) return
  project.update(() => {
    ignoreRepeatedWords(project, selectedIds)
    updateRepeatWordsInTranscript(project)
  })
}

/** The selected words may be said twice, in every project. */
export function alwaysIgnoreFillerWord(project: VerboloProject): void {
  const words = project.selectionManager.getSelectedWords().filter(item => item.isTextWord)
  if (words.length === 0) return
  updateRepeatWordsFilter(project, [
    ...Settings.repeatFilterList,
    words.map(item => item.displayText).join(' '),
  ])
}

export function updateRepeatWordsFilter(project: VerboloProject, texts: readonly string[]): void {
  Settings.repeatFilterList = [...new Set(texts.map(text => text.toLowerCase()))]
  updateRepeatWordsInTranscript(project)
}
