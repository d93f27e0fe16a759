import { type MouseEvent, type Ref, useEffect, useRef } from 'react'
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
  const isMeant = usePressTest()
  return (
    <ButtonElement
      buttonType="dark"
      centerContent={true}
      title={text}
      disabled={isDisabled}
      // With the focus it would also get the Enter that follows.
      onMouseDown={event => !isMeant(event) && event.preventDefault()}
      onClick={event => isMeant(event) && onClick()}
      {...others}
    >
      <span className={textColor === 'white' ? styles.label : styles[textColor]}>{text}</span>
    </ButtonElement>
  )
}

/** The first half of a double click may bring a button under the pointer, for which the second half isn't meant. */
function usePressTest() {
  const firstPressed = useRef<Node>(null)
  useEffect(() => {
    const notePress = ({ detail, target }: globalThis.MouseEvent) => {
      if (detail === 1) firstPressed.current = target as Node
    }
    window.addEventListener('mousedown', notePress, true)
    return () => window.removeEventListener('mousedown', notePress, true)
  }, [])
  return ({ detail, currentTarget }: MouseEvent) => detail < 2 || currentTarget.contains(firstPressed.current)
}
