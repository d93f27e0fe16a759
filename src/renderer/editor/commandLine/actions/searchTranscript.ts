import type { SearchTranscriptInput } from '../../../../cli/invocation'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { findGroups, type Group, getDisplaySpan } from '../../selection/resultGroups'
import { type EditActionHost, refuseScriptingMode, toSeconds } from './editActions'
import { writeOutput } from './writeOutput'

export async function searchTranscript(
  { project, selectionManager, editing }: EditActionHost,
  { mode, text, filePath, selectMatch }: SearchTranscriptInput,
) {
  if (selectMatch !== undefined) refuseScriptingMode()
  const { transcript } = project
  const groups = findGroups(transcript, mode === 'text' ? 'find' : mode, text ?? '')
  const selected = selectMatch === undefined ? undefined : groups[selectMatch - 1]
  if (selectMatch !== undefined && !selected) {
    throw new Error(`--select-match ${selectMatch} is outside the ${groups.length} available matches`)
  }
  const matches = groups.map((group, index) => describeMatch(project, group, index))
  const result = {
    mode,
    count: matches.length,
    matches,
    text,
    selectedMatch: selectMatch && matches[selectMatch - 1],
  }
  await writeOutput(filePath, JSON.stringify(result, null, 2))
  if (selected) {
    editing.selectRegion(
      selectionManager.selectionDirection,
      getDisplaySpan(selected),
      'seekIfNotWithinRegion',
    )
  }
  return result
}

function describeMatch(project: VerboloProject, group: Group, index: number) {
  const words = group.map(({ item, matchStart, matchEnd }) => ({
    id: item.id,
    text: item.displayText,
    matchStart,
    matchEnd,
  }))
  return {
    index: index + 1,
    text: words.map(word => word.text.slice(word.matchStart, word.matchEnd + 1)).join(' '),
    ...toSeconds(project, getDisplaySpan(group)),
    words,
  }
}
