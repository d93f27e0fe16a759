/*
 * Draws the small play and stop shapes, both filled by a shared wrapper with white that fades
 * towards the bottom.
 */
import { type ReactNode, useId } from 'react'

export const SmallPlayGlyph = () => (
  <Shaded width={10} height={14} viewBox="0 0 10 14">
    <path d="M0 1.3C0 .5.9 0 1.6.5l8 5.7c.5.4.5 1.2 0 1.6l-8 5.7c-.7.5-1.6 0-1.6-.8Z" />
  </Shaded>
)

export const SmallStopGlyph = () => (
  <Shaded width={13} height={13} viewBox="0 0 22 22">
    <rect width={22} height={22} rx={2} />
  </Shaded>
)

function Shaded({
  children,
  ...size
}: {
  width: number
  height: number
  viewBox: string
  children: ReactNode
}) {
  // Ids are global to the page, so each glyph needs its own; with a shared id, every fill would
  // refer to the first gradient.
  const gradientId = useId()
  // Hidden from screen readers, so the control around it has to carry the name.
  return (
    <svg {...size} fill={`url(#${gradientId})`} aria-hidden={true}>
      <linearGradient id={gradientId} x2={0} y2={1}>
        <stop offset={0} stopColor="white" />
        <stop offset={1} stopColor="white" stopOpacity={0.7} />
      </linearGradient>
      {children}
    </svg>
  )
}
