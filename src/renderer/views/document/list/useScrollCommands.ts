import { useEffect, useLayoutEffect, useState } from 'react'
import { registerHandlers, unregisterHandlers } from '../../../foundation/commands/commandBus'
import { firstSectionTop, type SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'

/** The commands come right after an edit: they wait until its scenes are laid out. */
export function useScrollCommands(
  sections: readonly SectionGeometry[],
  scrollTo: (top: number) => void,
): void {
  const [wanted, setWanted] = useState<number | 'end' | null>(null)

  useEffect(() => {
    const handlers = registerHandlers({
      jumpToStart: () => setWanted(0),
      jumpToEnd: () => setWanted('end'),
      scrollSectionToTop: (_event: unknown, index: number) => setWanted(index),
    })
    return () => unregisterHandlers(handlers)
  }, [])

  useLayoutEffect(() => {
    if (wanted === null) return
    setWanted(null)
    if (wanted === 'end') scrollTo(sections.at(-1)?.bottom ?? 0)
    else if (sections[wanted]) scrollTo(sections[wanted].top - firstSectionTop)
  }, [wanted, sections, scrollTo])
}
