/*
 * Lays a heading, an optional line and the caller's buttons over a panel. It has no state and no
 * way to close itself: the caller's buttons must act, and the caller stops rendering it.
 */
import { memo, type ReactNode } from 'react'
import { zIndex } from '../../../foundation/screen/interfaceConstants'
import styles from './listParts.module.css'

interface TransparentOverlayDialogProps {
  heading: string
  subHeading?: string
  buttons: ReactNode
}

/** A question that covers the panel in which it stands. */
export const TransparentOverlayDialog = memo(function TransparentOverlayDialog({
  heading,
  subHeading,
  buttons,
}: TransparentOverlayDialogProps) {
  // The heading is also the dialog's accessible name, so it shouldn't be empty.
  return (
    <div
      className={styles.overlay}
      style={{ zIndex: zIndex.createFlyout }}
      role="dialog"
      aria-label={heading}
    >
      <div className={styles.overlayText}>
        <h3>{heading}</h3>
        {subHeading && <p>{subHeading}</p>}
      </div>
      <div className={styles.overlayButtons}>{buttons}</div>
    </div>
  )
})
