import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { findWordWithinSections } from '../../../editor/selection/hitTests'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import type { SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'
import { getUiOptionsState, useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { type Followed, findFollowedWord } from './followedWord'
import type { Band } from './listLayout'
import { ScrollDelay } from './ScrollDelay'

/** Keeps the active word, and the end of the selection that has moved, in view. Returns what a scroll command calls. */
export function useForcedScrollingWhenNecessary(
  project: VerboloProject,
  sections: readonly SectionGeometry[],
  bringIntoView: (line: Band) => void,
): () => void {
  const activeWord = useUiOptionsStore(state => state.activeWord)
  const selection = useUiOptionsStore(state => state.selection.currentSelection)
  const before = useRef<Followed>({ activeWord: null, selection: null })
  const [delay] = useState(() => new ScrollDelay())
  useEffect(() => {
    const listening = new AbortController()
    delay.listen(listening.signal)
    return () => listening.abort()
  }, [delay])

  useLayoutEffect(() => {
    if (sections.length === 0) return
    const word = findFollowedWord(project.transcript, { activeWord, selection }, before.current)
    before.current = { activeWord, selection }
    // Its place is under the pointer.
    if (getUiOptionsState().isScrolledByDrag) return delay.run(null)
    const box = word && findWordWithinSections(sections, word)
    if (!box) return
    const [top, bottom] = [box.section.top + box.line.top, box.section.top + box.line.bottom]
    delay.run(() => bringIntoView({ top, bottom }))
  }, [activeWord, selection, project, sections, bringIntoView, delay])
  return delay.giveWay
}
