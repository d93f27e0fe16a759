/*
 * Draws an SVG circle as a busy indicator and colours its line according to the theme, which a
 * hook settles from the optional prop. The style sheet's classes supply the rest of its look.
 */
import { memo } from 'react'
import type { NvxThemeNameV1V2 } from './enumerations'
import { getClassName } from './getClassName'
import { NvxColors } from './NvxColors'
import { NvxStyles } from './NvxStyles'
import styles from './Spinner.module.css'
import { useNvxsgTheme } from './useNvxsgTheme'

interface SpinnerProps {
  className?: string
  testId?: string
  themeName?: NvxThemeNameV1V2
}

/** The colour of the turning line. */
export function getSpinnerTheme(themeName: NvxThemeNameV1V2): string {
  // "dawn" and "dusk" have to be handled first, because `NvxColors` has no entries for them. The
  // remaining names index it directly: "dark" gives `neutral[300]`, and "variable" gives
  // `var(--nvxsg-color-text-weak)`.
  if (themeName === 'dawn') return NvxStyles.color.text.medium
  if (themeName === 'dusk') return NvxStyles.color.text.light
  return NvxColors[themeName].text.weak
}

function BusySpinner({ className, testId, themeName }: SpinnerProps) {
  const stroke = getSpinnerTheme(useNvxsgTheme(themeName))
  // The view box of 24 units is drawn at 48 pixels, so lengths double: the stroke of 1.5 is 3
  // pixels wide.
  return (
    <div
      className={`${getClassName(className, undefined, 'spinner-container')} ${styles.container}`}
      data-test-id={testId}
    >
      <svg width={48} height={48} viewBox="0 0 24 24" aria-hidden={true} focusable={false}>
        <g className={`spinner ${styles.group}`}>
          <circle
            className={styles.circle}
            cx={12}
            cy={12}
            r={9.5}
            fill="none"
            stroke={stroke}
            strokeWidth={1.5}
            strokeLinecap="round"
          />
        </g>
      </svg>
    </div>
  )
}

/** The kit's busy indicator. */
export const Spinner = Object.assign(memo(BusySpinner), { displayName: 'Spinner', nvxsgDefaultProps: {} })
