import { memo, useLayoutEffect, useRef, useState } from 'react'
import { useProject, useProjectStore } from '../../../editor/useProjectStore'
import { classNames, sectionScrollingContainerId } from '../../../foundation/screen/interfaceConstants'
import type { SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'
import { accessibilityStrings } from '../../../resources/accessibility'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { useWindowDimensions } from '../../../stores/useWindowDimensions'
import { findInBand, getDrawnRows, lastSectionMarginBottom } from './listLayout'
import styles from './SectionList.module.css'
import { SectionRow } from './SectionRow'
import { useForcedScrollingWhenNecessary } from './useForcedScrollingWhenNecessary'
import { useScrollCommands } from './useScrollCommands'
import { useViewport } from './useViewport'

const notLaidOut: readonly SectionGeometry[] = []

/** The scrolling column of scenes. It is as high as all of them, and holds the rows and lines that are in view. */
export const SectionList = memo(function SectionList() {
  const list = useRef<HTMLElement>(null)
  const project = useProject()
  const scriptSections = useProjectStore(state => state.scriptSections)
  const scriptingMode = useUiOptionsStore(state => state.scriptingMode)
  const flyoutIndex = useWindowDimensions(state => state.createFlyoutOpenIndex)
  const [focusedIndex, setFocusedIndex] = useState(-1)
  const { viewport, scrollTo, bringIntoView } = useViewport(list)
  const { sectionWidth, top, bottom, isScrolling } = viewport
  const { sectionsModel } = project.transcriptModel
  const sections =
    sectionWidth > 0
      ? sectionsModel.updateSectionGeometries(scriptSections, scriptingMode, sectionWidth)
      : notLaidOut

  // biome-ignore lint/correctness/useExhaustiveDependencies: another project is read from its beginning.
  useLayoutEffect(() => scrollTo(0), [project, scrollTo])
  const stopFollowing = useForcedScrollingWhenNecessary(project, sections, bringIntoView)
  useScrollCommands(project, sections, scrollTo, stopFollowing)

  return (
    <section
      ref={list}
      id={sectionScrollingContainerId}
      className={`${styles.list} ${classNames.scriptSectionContainer}`}
      aria-label={accessibilityStrings.document.script}
      tabIndex={-1}
    >
      <div style={{ height: (sections.at(-1)?.bottom ?? 0) + lastSectionMarginBottom }} />
      {getDrawnRows(sections, viewport, [focusedIndex, flyoutIndex]).map(index => {
        const section = sections[index]
        const [firstLine, behindLines] = findInBand(section.lines, top - section.top, bottom - section.top)
        return (
          <SectionRow
            key={index}
            index={index}
            geometry={section}
            previous={sections[index - 1]}
            next={index === flyoutIndex ? sections[index + 1] : undefined}
            width={sectionWidth}
            firstLine={firstLine}
            behindLines={behindLines}
            isScrolling={isScrolling}
            onFocusChange={setFocusedIndex}
          />
        )
      })}
    </section>
  )
})
