import { type RefObject, useLayoutEffect, useRef } from 'react'
import { findWordWithinSections } from '../../../editor/selection/hitTests'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import type { SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { type Followed, findFollowedWord, getScrollTopShowing } from './followedWord'

/** Keeps the active word, and the end of the selection that has moved, in view. */
export function useForcedScrollingWhenNecessary(
  list: RefObject<HTMLElement | null>,
  project: VerboloProject,
  sections: readonly SectionGeometry[],
  scrollTo: (top: number) => void,
): void {
  const activeWord = useUiOptionsStore(state => state.activeWord)
  const selection = useUiOptionsStore(state => state.selection.currentSelection)
  const before = useRef<Followed>({ activeWord: null, selection: null })

  useLayoutEffect(() => {
    if (sections.length === 0) return
    const word = findFollowedWord(project.transcript, { activeWord, selection }, before.current)
    before.current = { activeWord, selection }
    const box = word && findWordWithinSections(sections, word)
    if (!box) return
    const { scrollTop, clientHeight } = list.current!
    const line = { top: box.section.top + box.line.top, bottom: box.section.top + box.line.bottom }
    const top = getScrollTopShowing(line, scrollTop, clientHeight)
    if (top !== scrollTop) scrollTo(top)
  }, [activeWord, selection, list, project, sections, scrollTo])
}
