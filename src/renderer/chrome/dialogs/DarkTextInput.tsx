import type { ComponentProps } from 'react'
import { pasteNumber, typeDecimalComma } from '../controls/decimalComma'
import styles from './DarkTextInput.module.css'

/** The one-line text field of the dark dialogs. */
export function DarkTextInput({ className, ...attributes }: ComponentProps<'input'>) {
  return <input type="text" {...attributes} className={`${styles.input} ${className ?? ''}`} />
}

/** For a short number, without arrows. */
export const DarkNumberInput = (attributes: ComponentProps<'input'>) => (
  <DarkTextInput
    type="number"
    onKeyDown={typeDecimalComma}
    onPaste={pasteNumber}
    {...attributes}
    className={styles.numberInput}
  />
)
