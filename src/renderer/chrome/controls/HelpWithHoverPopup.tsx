import { type ReactNode, useId } from 'react'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import { LineDrawing } from '../pictures/LineDrawing'
import styles from './HelpWithHoverPopup.module.css'

/** A question mark that explains something in a speech bubble, while the pointer or the keyboard rests on it. */
export function HelpWithHoverPopup({ children }: { children: ReactNode }) {
  const popupId = useId()
  return (
    <span className={styles.control}>
      <button
        type="button"
        className={`${styles.button} ${sharedStyles.keyboardFocusOutlineStyling}`}
        aria-label={strings.learnMore}
        aria-describedby={popupId}
      >
        <LineDrawing
          width={15}
          height={15}
          strokeWidth={1.2}
          path="M5.6 5.9a1.9 1.9 0 1 1 2.8 1.7c-.6.3-.9.6-.9 1.2M7.5 10.8v.1"
        >
          <circle cx={7.5} cy={7.5} r={6.8} />
        </LineDrawing>
      </button>
      <span id={popupId} className={styles.popup} role="tooltip">
        {children}
      </span>
    </span>
  )
}
