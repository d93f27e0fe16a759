import type { Ref } from 'react'
import { ButtonElement } from '../../stylekit/ButtonElement'
import styles from './DialogButton.module.css'

interface DialogButtonProps {
  text: string
  /** Yellow marks the dialog's main choice, red one that deletes. */
  textColor?: 'yellow' | 'white' | 'red'
  isDisabled?: boolean
  className?: string
  ref?: Ref<HTMLButtonElement>
  onClick: () => void
}

/** A button in the button row of a dark dialog. */
export function DialogButton({
  text,
  textColor = 'white',
  isDisabled = false,
  onClick,
  ...others
}: DialogButtonProps) {
  return (
    <ButtonElement
      buttonType="dark"
      centerContent={true}
      title={text}
      disabled={isDisabled}
      onClick={() => onClick()}
      {...others}
    >
      <span className={textColor === 'white' ? styles.label : styles[textColor]}>{text}</span>
    </ButtonElement>
  )
}
