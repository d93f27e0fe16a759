import { useId } from 'react'
import { palette } from '../../resources/palette'

const { first, second, third } = palette.createPanel.multicolorGradient

/** Sound that grows out of a spark. It is coloured once the scene has been spoken. */
export function GenerateGlyph({ isActive }: { isActive: boolean }) {
  const gradientId = useId()
  const paint = isActive ? `url(#${gradientId})` : 'white'
  return (
    <svg width={32} height={22} viewBox="0 0 32 22" aria-hidden={true}>
      <linearGradient id={gradientId} gradientUnits="userSpaceOnUse" x1={0} y1={0} x2={32} y2={0}>
        <stop offset="0%" stopColor={first} />
        <stop offset="50%" stopColor={second} />
        <stop offset="100%" stopColor={third} />
      </linearGradient>
      <path
        d="M7 4c.7 4.6 2.4 6.3 7 7-4.6.7-6.3 2.4-7 7-.7-4.6-2.4-6.3-7-7 4.6-.7 6.3-2.4 7-7Z"
        fill={paint}
      />
      <path d="M17 7v8M21.5 2v18M26 5.5v11M30.5 9v4" stroke={paint} strokeWidth={2.2} strokeLinecap="round" />
    </svg>
  )
}

export function RecordGlyph() {
  return (
    <svg width={22} height={22} viewBox="0 0 22 22" aria-hidden={true}>
      <circle cx={11} cy={11} r={10} fill="none" stroke={palette.recordingButton} strokeWidth={1.6} />
      <circle cx={11} cy={11} r={6.5} fill={palette.recordingButton} />
    </svg>
  )
}

export function StopGlyph() {
  return (
    <svg width={22} height={22} viewBox="0 0 22 22" aria-hidden={true}>
      <rect x={3} y={3} width={16} height={16} rx={3} fill={palette.recordingButton} />
    </svg>
  )
}
