/** Yellow while something is filtered. */
export function FilterGlyph({ isActive }: { isActive: boolean }) {
  // Only the stroke colour depends on isActive; otherwise the three lines take the colour of the
  // text around them.
  return (
    <svg width={20} height={20} viewBox="0 0 20 20" aria-hidden={true}>
      <path
        d="M3 5.5h14M5.5 10h9M8 14.5h4"
        fill="none"
        stroke={isActive ? 'var(--palette-accentYellow)' : 'currentColor'}
        strokeWidth={1.8}
        strokeLinecap="round"
      />
    </svg>
  )
}
