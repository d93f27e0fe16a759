import type { ComponentProps } from 'react'
import sharedStyles from '../../resources/sharedStyles.module.css'
import styles from './LinkButton.module.css'

/** Looks like a link in the text around it. A real one would lead the window away from the editor. */
export function LinkButton({ className = '', ...attributes }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...attributes}
      className={`${styles.link} ${sharedStyles.keyboardFocusOutlineStyling} ${className}`}
    />
  )
}
