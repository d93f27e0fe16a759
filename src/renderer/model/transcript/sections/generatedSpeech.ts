import type { EditTime } from '../../../../engine/times'
import type { TranscriptItem } from '../TranscriptItem'
import { getSectionItems, type ScriptSection } from './ScriptSection'

/** Whether a deletion takes the project's whole generated speech, so that nothing of it is worth an undelete. */
export function takesAllGeneratedSpeech(
  sections: readonly ScriptSection[],
  itemsToDelete: readonly TranscriptItem[],
  allTranscriptItems: readonly TranscriptItem[],
): boolean {
  const firstToDelete = itemsToDelete[0]
  if (firstToDelete?.start.editTime !== 0) return false
  const section = sections.findLast(({ startTime }) => startTime <= firstToDelete.start.editTime)
  const sectionItems = section ? getSectionItems(section) : []
  const lastInSection = sectionItems.at(-1)
  if (!section?.ttsData || !lastInSection || lastInSection.end.editTime === 0) return false

  const deletedIds = new Set(itemsToDelete.map(item => item.id))
  const goes = (item: TranscriptItem) =>
    item.isPlaceholder || (item.displayText !== '' && deletedIds.has(item.id))
  if (!sectionItems.every(goes) || sectionItems[0].id !== firstToDelete.id) return false
  const staysInSection = itemsToDelete[itemsToDelete.length - 1].end.editTime <= lastInSection.end.editTime
  return (staysInSection && sections.length === 1) || allTranscriptItems.every(goes)
}

/** From where on undelete points are the scene's own. One at its very start can hold the end of a recording before it. */
export function getStartOfOwnPoints(
  sections: readonly ScriptSection[],
  { startTime }: ScriptSection,
): EditTime {
  const previous = sections.findLast(section => section.startTime < startTime)
  return previous && !previous.ttsData ? startTime + 1 : startTime
}
