import { useEffect, useLayoutEffect, useState } from 'react'
import type { EditTime } from '../../../../engine/times'
import { findWordWithinSections } from '../../../editor/selection/hitTests'
import { registerHandlers, unregisterHandlers } from '../../../foundation/commands/commandBus'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { firstSectionTop, type SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'

/** A scene's index, or the first word that starts at or behind a time. */
type Target = { readonly scene: number } | { readonly time: EditTime } | 'end'

/** The commands come right after an edit: they wait until its scenes are laid out. */
export function useScrollCommands(
  project: VerboloProject,
  sections: readonly SectionGeometry[],
  scrollTo: (top: number) => void,
  stopFollowing: () => void,
): void {
  const [wanted, setWanted] = useState<Target | null>(null)

  useEffect(() => {
    const handlers = registerHandlers({
      jumpToStart: () => setWanted({ scene: 0 }),
      jumpToEnd: () => setWanted('end'),
      scrollSectionToTop: (_event, scene) => setWanted({ scene }),
      scrollWordToTop: (_event, time) => setWanted({ time }),
    })
    return () => unregisterHandlers(handlers)
  }, [])

  useLayoutEffect(() => {
    if (wanted === null) return
    setWanted(null)
    const top = findTop(wanted, project, sections)
    if (top === undefined) return
    stopFollowing()
    scrollTo(top)
  }, [wanted, project, sections, scrollTo, stopFollowing])
}

function findTop(
  target: Target,
  { transcript }: VerboloProject,
  sections: readonly SectionGeometry[],
): number | undefined {
  if (target === 'end') return sections.at(-1)?.bottom ?? 0
  if ('scene' in target) return sections[target.scene] && sections[target.scene].top - firstSectionTop
  const word = transcript.findWordStartingAfterEditTime(target.time)
  const box = word && findWordWithinSections(sections, word)
  if (!box) return undefined
  const { section, line } = box
  // With a scene's first line its title is seen, too.
  return section.top + (line === section.lines[0] ? -firstSectionTop : line.top)
}
