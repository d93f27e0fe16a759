/*
 * Renders a native button whose look comes from CSS module classes, picked by the props and joined
 * with the caller's className. Other button attributes pass straight through.
 */
import type { ComponentProps } from 'react'
import sharedStyles from '../resources/sharedStyles.module.css'
import styles from './ButtonElement.module.css'

export interface ButtonElementProps extends ComponentProps<'button'> {
  /** "dark", "dark-solid", "red" or "light"; anything else is transparent. */
  buttonType?: string
  bordered?: boolean
  centerContent?: boolean
}

const looks: Readonly<Record<string, string | undefined>> = {
  dark: styles.dark,
  'dark-solid': styles.darkSolid,
  red: styles.red,
  light: styles.light,
}

/** The application's own plain button, outside the kit's themes. */
export function ButtonElement({
  buttonType = 'transparent',
  bordered = false,
  centerContent = false,
  className,
  ...attributes
}: ButtonElementProps) {
  const classes = [
    styles.button,
    sharedStyles.keyboardFocusOutlineStyling,
    looks[buttonType],
    bordered && styles.bordered,
    centerContent && styles.centerContent,
    className,
  ]
  // `type` stands before the spread so that a caller can choose "submit", while `className` stands
  // after it so that the joined list, which already holds the caller's class, wins.
  return <button type="button" {...attributes} className={classes.filter(Boolean).join(' ')} />
}
