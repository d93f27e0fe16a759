import { type MouseEvent, memo, type SyntheticEvent, useEffect, useRef, useState } from 'react'
import type { EditTime } from '../../../../engine/times'
import { useClickOutsideHandler } from '../../../chrome/controls/useClickOutsideHandler'
import {
  registerHandlers,
  sendCommand,
  sendLocalCommand,
  unregisterHandlers,
} from '../../../foundation/commands/commandBus'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { strings } from '../../../resources/strings'
import {
  svgDefIds,
  undeleteDarkerTransparency,
  undeleteLighterTransparency,
} from '../../../resources/visualConstants'
import {
  getUiOptionsState,
  setHoveredUndeleteMarkerEditTime,
  useUiOptionsStore,
} from '../../../stores/useUiOptionsStore'
import styles from './words.module.css'

interface UndeleteMarkerProps {
  /** Where its stem stands, in pixels. */
  left: number
  height: number
  editTime: EditTime
  onWaveformPanel?: boolean
}

const headHeight = 16
const getShape = (height: number) => `M33 0C24 0 17 7 17 16V${height}h-1V16C16 7 9 0 0 0Z`

const looks = {
  document: { resting: undeleteDarkerTransparency, lit: `url(#${svgDefIds.undelete})` },
  waveform: { resting: undeleteLighterTransparency, lit: `url(#${svgDefIds.undeleteLighter})` },
}

/** Where deleted sound can be brought back, for a place in an SVG. Its twin in the other view lights up with it. */
export const UndeleteMarker = memo(function UndeleteMarker(props: UndeleteMarkerProps) {
  const { left, height, editTime } = props
  const origin = props.onWaveformPanel ? 'waveform' : 'document'
  const head = useRef<SVGPathElement>(null)
  const [hasMenu, setHasMenu] = useState(false)
  const isHovered = useUiOptionsStore(state => state.hoveredUndeleteMarkerEditTime === editTime)
  useClickOutsideHandler(head, () => setHasMenu(false), hasMenu)
  useEffect(() => {
    if (!hasMenu) return
    const close = () => setHasMenu(false)
    const handlers = registerHandlers({ undeletePointSelected: close, undeletePointConfirmed: close })
    return () => unregisterHandlers(handlers)
  }, [hasMenu])
  // A marker that goes from under the pointer hears no leaving.
  useEffect(() => () => endHover(editTime), [editTime])

  /** An open menu keeps it from the page. So there is none, although nobody tells of one that Escape has closed. */
  function notePress(event: SyntheticEvent): void {
    consume(event)
    setHasMenu(false)
  }

  function toggleMenu(event: MouseEvent): void {
    consume(event)
    sendLocalCommand('undeletePointSelected')
    setHasMenu(!hasMenu)
    if (!hasMenu) sendCommand('showUndeleteMenu', event.clientX, event.clientY, editTime, origin)
  }

  return (
    <g transform={`translate(${left - 16})`}>
      <path
        d={getShape(height)}
        fill={looks[origin][hasMenu || isHovered ? 'lit' : 'resting']}
        pointerEvents="none"
      />
      {/* biome-ignore lint/a11y/useSemanticElements: a drawing can hold no button. */}
      <path
        ref={head}
        className={`${styles.markerHead} ${classNames.testClasses.undeleteMarker}`}
        d={getShape(headHeight)}
        role="button"
        onPointerEnter={() => setHoveredUndeleteMarkerEditTime(editTime)}
        onPointerLeave={() => endHover(editTime)}
        onPointerDown={notePress}
        onPointerUp={consume}
        onDoubleClick={consume}
        onClick={toggleMenu}
        onContextMenu={toggleMenu}
      >
        <title>{strings.undelete.buttonTooltip}</title>
      </path>
    </g>
  )
})

function endHover(editTime: EditTime): void {
  if (getUiOptionsState().hoveredUndeleteMarkerEditTime === editTime) setHoveredUndeleteMarkerEditTime(-1)
}

function consume(event: SyntheticEvent): void {
  event.preventDefault()
  event.stopPropagation()
}
