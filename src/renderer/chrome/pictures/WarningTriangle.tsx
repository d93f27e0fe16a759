/*
 * Draws a yellow triangle with an exclamation mark made of a stroke and a dot. It has a role and a
 * label, so screen readers announce it as a picture.
 */
import { accessibilityStrings } from '../../resources/accessibility'

export function WarningTriangle() {
  return (
    <svg width={25} height={25} viewBox="0 0 25 25" role="img" aria-label={accessibilityStrings.warning}>
      <path
        d="M10.77 3.5a2 2 0 0 1 3.46 0l8.66 15a2 2 0 0 1-1.73 3H3.84a2 2 0 0 1-1.73-3l8.66-15Z"
        fill="var(--palette-accentYellow)"
      />
      <path
        d="M12.5 8.5v6"
        stroke="var(--palette-modalDarkBackground)"
        strokeWidth={2.2}
        strokeLinecap="round"
      />
      <circle cx={12.5} cy={18} r={1.35} fill="var(--palette-modalDarkBackground)" />
    </svg>
  )
}
