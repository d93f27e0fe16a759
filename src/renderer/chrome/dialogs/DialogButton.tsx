import { SimpleButton } from '../../stylekit/SimpleButton'
import styles from './DialogButton.module.css'

interface DialogButtonProps {
  text: string
  /** Yellow marks the dialog's main choice, red one that deletes. */
  textColor?: 'yellow' | 'white' | 'red'
  isDisabled?: boolean
  className?: string
  onClick: () => void
}

/** A button in the button row of a dark dialog. */
export function DialogButton({ text, textColor = 'white', ...others }: DialogButtonProps) {
  return (
    <SimpleButton buttonType="dark" centerContent={true} tooltip={text} {...others}>
      <span className={textColor === 'white' ? styles.label : styles[textColor]}>{text}</span>
    </SimpleButton>
  )
}
