interface LinesProps {
  width: number
  height: number
  strokeWidth: number
  path: string
}

/** Lines with round ends, in the colour of the text around them. */
function Lines({ width, height, strokeWidth, path }: LinesProps) {
  return (
    <svg width={width} height={height} viewBox={`0 0 ${width} ${height}`} aria-hidden={true}>
      <path
        d={path}
        fill="none"
        stroke="currentColor"
        strokeWidth={strokeWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}

export function CheckMark() {
  return <Lines width={12} height={10} strokeWidth={1.8} path="M1.2 5.2 4.4 8.4 10.8 1.6" />
}

export function FlyoutArrow() {
  return <Lines width={6} height={10} strokeWidth={1.6} path="m1 1 4 4-4 4" />
}

export function UpAndDownCaret() {
  return <Lines width={8} height={14} strokeWidth={1.5} path="m1 5 3-3.5L7 5M1 9l3 3.5L7 9" />
}
