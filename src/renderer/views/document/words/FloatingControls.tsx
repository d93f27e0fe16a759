import { memo, type ReactNode } from 'react'
import { useProject } from '../../../editor/useProjectStore'
import { localCommandSender } from '../../../foundation/commands/commandBus'
import { getToolTip, type MainCommandName } from '../../../foundation/commands/commandTable'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import type { ScriptLine } from '../../../model/transcript/lines/SectionGeometry'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { useWindowDimensions } from '../../../stores/useWindowDimensions'
import styles from './FloatingControls.module.css'
import { findOnLines } from './findOnLines'
import { chooseFloatingControls } from './floatingControlsChoices'
import { DeleteGlyph, ScriptGlyph, SilenceGlyph, WaveformGlyph } from './floatingGlyphs'

/** The buttons under the selection, when it ends on one of the lines. */
export function FloatingControls({ lines }: { lines: readonly ScriptLine[] }) {
  const { transcriptModel } = useProject()
  const selection = useUiOptionsStore(state => state.selection)
  const choices = chooseFloatingControls(transcriptModel, selection)
  const found = choices && findOnLines(lines, choices.anchor)
  if (!found) return null
  const { item, line } = found
  return (
    <div
      className={styles.anchor}
      style={{ left: item.x, top: line.bottom, width: item.width, justifyContent: choices.justification }}
    >
      <Buttons deleteAction={choices.deleteAction} />
    </div>
  )
}

const Buttons = memo(function Buttons({ deleteAction }: { deleteAction: 'silence' | 'delete' }) {
  const showsWaveform = useWindowDimensions(state => state.showWaveformEditor)
  const deletes = deleteAction === 'delete'
  return (
    <div className={`${styles.buttons} ${classNames.eventHandlingBoundary}`}>
      <Button command={deletes ? 'deleteSelection' : 'silenceSelection'}>
        {deletes ? <DeleteGlyph /> : <SilenceGlyph />}
      </Button>
      <Button command="toggleScriptingMode">
        <ScriptGlyph />
      </Button>
      <Button command="toggleWaveform" isOn={showsWaveform}>
        <WaveformGlyph />
      </Button>
    </div>
  )
})

function Button({
  command,
  isOn,
  children,
}: {
  command: MainCommandName
  isOn?: boolean
  children: ReactNode
}) {
  return (
    <button
      type="button"
      className={sharedStyles.keyboardFocusOutlineStyling}
      title={getToolTip(command)}
      aria-pressed={isOn}
      value={command}
      // The focus would vanish with the button.
      onMouseDown={event => event.preventDefault()}
      onClick={localCommandSender(command)}
    >
      {children}
    </button>
  )
}
