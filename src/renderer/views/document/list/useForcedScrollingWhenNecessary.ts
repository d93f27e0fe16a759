import { useLayoutEffect, useRef } from 'react'
import { findWordWithinSections } from '../../../editor/selection/hitTests'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import type { SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'
import { getUiOptionsState, useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { type Followed, findFollowedWord } from './followedWord'
import type { Band } from './listLayout'

/** Keeps the active word, and the end of the selection that has moved, in view. */
export function useForcedScrollingWhenNecessary(
  project: VerboloProject,
  sections: readonly SectionGeometry[],
  bringIntoView: (line: Band) => void,
): void {
  const activeWord = useUiOptionsStore(state => state.activeWord)
  const selection = useUiOptionsStore(state => state.selection.currentSelection)
  const before = useRef<Followed>({ activeWord: null, selection: null })

  useLayoutEffect(() => {
    if (sections.length === 0) return
    const word = findFollowedWord(project.transcript, { activeWord, selection }, before.current)
    before.current = { activeWord, selection }
    // The words would run away under the pointer, and each new one would be selected too.
    if (getUiOptionsState().isScrolledByDrag) return
    const box = word && findWordWithinSections(sections, word)
    if (box) bringIntoView({ top: box.section.top + box.line.top, bottom: box.section.top + box.line.bottom })
  }, [activeWord, selection, project, sections, bringIntoView])
}
