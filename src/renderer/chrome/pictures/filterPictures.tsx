const lines = 'M3 5.5h14M5.5 10h9M8 14.5h4'

export function FilterGlyph() {
  return (
    <svg width={20} height={20} viewBox="0 0 20 20" aria-hidden={true}>
      <path d={lines} fill="none" stroke="currentColor" strokeWidth={1.8} strokeLinecap="round" />
    </svg>
  )
}

export function FiltersAppliedGlyph() {
  return (
    <svg width={20} height={20} viewBox="0 0 20 20" aria-hidden={true}>
      <path
        d={lines}
        fill="none"
        stroke="var(--palette-accentYellow)"
        strokeWidth={1.8}
        strokeLinecap="round"
      />
    </svg>
  )
}
