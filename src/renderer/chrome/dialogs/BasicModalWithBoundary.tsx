import { type FocusEvent, type KeyboardEvent, type MouseEvent, useLayoutEffect } from 'react'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { type BasicModalProps, BasicModalWithLightBackground } from '../../stylekit/BasicModal'
import { isCancelButton } from '../../stylekit/isCancelButton'
import { openLayer, takeUnlessForControl } from '../shortcuts/openLayers'
import styles from './BasicModalWithBoundary.module.css'

export interface BasicModalWithBoundaryProps extends Omit<BasicModalProps, 'className' | 'windowAttributes'> {
  onEscapeKey: () => void
  onEnterKey: () => void
  /** Runs when the dialog stands in place, and after every later animation in it. */
  animationEnd?: () => void
  /** The id of the text that explains the dialog to screen readers. */
  'aria-describedby'?: string
}

/** While a frame is shown, the rest of the application counts as blocked. */
function useBlockingModal(): void {
  useLayoutEffect(() => {
    sendLocalCommand('setBlockingModal', true)
    const closeLayer = openLayer(takeUnlessForControl)
    return () => {
      closeLayer()
      sendLocalCommand('setBlockingModal', false)
    }
  }, [])
}

/** An element that loses the focus to nothing takes it back: the dialog hears its keys only from inside. */
function keepFocus({ target, currentTarget: boundary }: FocusEvent<HTMLElement>): void {
  if (target === boundary) return
  // Only afterwards is it known who has the focus; embedded pages, for one, are not named by the event.
  setTimeout(() => {
    const focused = document.activeElement
    if (focused === document.body || focused === boundary) target.focus({ preventScroll: true })
  })
}

/** Menus and dropdowns never see a press in a dialog on the document, so they are told of it. */
function reportPress({ nativeEvent }: MouseEvent): void {
  sendLocalCommand('clickOutside', nativeEvent)
}

/** The frame of every modal dialog of the application. */
export function BasicModalWithBoundary({
  onEscapeKey,
  onEnterKey,
  animationEnd,
  'aria-describedby': describedBy,
  ...modalProps
}: BasicModalWithBoundaryProps) {
  useBlockingModal()

  // In the capture phase, so that Enter reaches the focused control only after the dialog has taken it.
  const runOperation = (event: KeyboardEvent) => {
    const operation = { Escape: onEscapeKey, Enter: onEnterKey }[event.key]
    // While a word is being composed, both keys belong to the input method.
    if (!operation || event.nativeEvent.isComposing) return
    // A user who has moved there means it.
    if (event.key === 'Enter' && isCancelButton(event.target) && !event.repeat) return
    event.preventDefault()
    // The key that opened a dialog may still be held down; it must not answer it too.
    if (!event.repeat) operation()
  }

  return (
    <BasicModalWithLightBackground
      zIndex={zIndex.modalDefault}
      {...modalProps}
      className={classNames.basicModal}
      windowAttributes={{
        className: `${classNames.hotkeyBoundary} ${classNames.eventHandlingBoundary} ${styles.boundary}`,
        'aria-describedby': describedBy,
        tabIndex: -1,
        onAnimationEnd: animationEnd,
        onKeyDownCapture: runOperation,
        onMouseDownCapture: reportPress,
        onBlur: keepFocus,
      }}
    />
  )
}
