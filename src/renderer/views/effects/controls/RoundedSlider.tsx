import { type PointerEvent, useId } from 'react'
import { normalize } from '../../../foundation/values/numeric'
import { palette } from '../../../resources/palette'
import { usePointerDrag } from '../../controls/pointerDrag'
import { isResetClick, useResetClick } from '../../controls/useResetClick'
import styles from './controls.module.css'
import { type DialRange, getDraggedValue } from './dialValues'

interface RoundedSliderProps extends DialRange {
  value: number
  /** Called at a press. What it returns hears the values of that drag, and its end. */
  onChangeStart(): { change(value: number): void; end(): void }
  reset(): void
  colors: { start: string; end: string }
  tooltip?: string
  /** A second value, marked by a thin arc from the top. */
  redTrackValue?: number
  useLargeSize?: boolean
}

const smallStructure = { size: 62, radius: 28, strokeWidth: 5, redRadius: 22.5 }
const largeStructure = { size: 162, radius: 74, strokeWidth: 12, redRadius: 64 }

/** Of a whole turn. The rest is the opening at the bottom. */
const SWEEP = 0.8

/** A dial that is turned by dragging up and down. The number field beside it serves keys and screen readers. */
export function RoundedSlider(props: RoundedSliderProps) {
  const { value, min, max, colors, redTrackValue } = props
  const { size, radius, strokeWidth, redRadius } = props.useLargeSize ? largeStructure : smallStructure
  const gradient = useId()
  const startDrag = usePointerDrag()
  const onClick = useResetClick(props.reset)
  const position = normalize(value, min, max)

  const press = (event: PointerEvent) => {
    // That is the click that resets: a hand that slips must not turn the dial first.
    if (isResetClick(event)) return
    startDrag(event, start => {
      const { change, end } = props.onChangeStart()
      let last = getDraggedValue(value, 0, props)
      return {
        move({ y }) {
          const next = getDraggedValue(value, start.y - y, props)
          if (next !== last) change(next)
          last = next
        },
        end,
      }
    })
  }

  const [knobX, knobY] = getPoint(radius, position)
  return (
    <div
      className={styles.dial}
      title={props.tooltip}
      aria-hidden={true}
      onPointerDown={press}
      onClick={onClick}
    >
      <svg
        width={size}
        height={size}
        viewBox={`${-size / 2} ${-size / 2} ${size} ${size}`}
        fill="none"
        strokeWidth={strokeWidth}
        strokeLinecap="round"
        aria-hidden={true}
      >
        <linearGradient id={gradient} gradientUnits="userSpaceOnUse" x1={-0.6 * radius} x2={0.6 * radius}>
          <stop stopColor={colors.start} />
          <stop offset={1} stopColor={colors.end} />
        </linearGradient>
        <path d={drawArc(radius, 0, 1)} stroke="#14151b" />
        <path d={drawArc(radius, 0, position)} stroke={`url(#${gradient})`} />
        {redTrackValue !== undefined && (
          <path
            d={drawArc(redRadius, 0.5, normalize(redTrackValue, min, max))}
            stroke={palette.textInputWarning}
            strokeWidth={2}
            strokeLinecap="butt"
          />
        )}
        <circle cx={knobX} cy={knobY} r={0.36 * strokeWidth} fill="white" />
      </svg>
    </div>
  )
}

/** Positions run from 0 at the lower left over the top to 1. */
function getPoint(radius: number, position: number): [x: number, y: number] {
  const angle = (position - 0.5) * SWEEP * 2 * Math.PI
  return [radius * Math.sin(angle), -radius * Math.cos(angle)]
}

function drawArc(radius: number, from: number, to: number): string {
  const isLong = Math.abs(to - from) * SWEEP > 0.5
  return `M${getPoint(radius, from)}A${radius} ${radius} 0 ${Number(isLong)} ${Number(to > from)} ${getPoint(radius, to)}`
}
