import { memo } from 'react'
import type { Seconds } from '../../../engine/times'
import { useProjectEditor } from '../../editor/useProjectStore'
import { scriptItemStyling } from '../../resources/visualConstants'
import { FindPanel } from '../find/FindPanel'
import { onContextMenu, onKeyDown } from './input/scriptTextEvents'
import { useDoubleClicks } from './input/useDoubleClicks'
import { useEventHandling } from './input/useEventHandling'
import { SectionList } from './list/SectionList'
import styles from './ScriptFormatter.module.css'
import { useActiveWord } from './useActiveWord'
import { useSpokenSelection } from './useSpokenSelection'

export interface ScriptFormatterProps {
  /** The time whose word is the active one. */
  playbackTimeCallback: () => Seconds
}

/**
 * The document: a `list` of scenes, each a `title` and a `scene` bubble of `words`, and the `input` that selects in it.
 * The model lays all lines out; only those in view are in the page.
 */
export const ScriptFormatter = memo(function ScriptFormatter({ playbackTimeCallback }: ScriptFormatterProps) {
  const editor = useProjectEditor()
  useActiveWord(editor, playbackTimeCallback)
  useEventHandling(editor)
  useSpokenSelection(editor)
  const doubleClicks = useDoubleClicks(editor)
  return (
    <div className={styles.column}>
      <FindPanel />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the events are those of the list inside. */}
      <div
        className={styles.scriptText}
        style={{ font: scriptItemStyling.fontString }}
        onContextMenu={event => onContextMenu(event, editor)}
        onKeyDown={onKeyDown}
        {...doubleClicks}
      >
        <SectionList />
      </div>
    </div>
  )
})
