import type { ReactNode } from 'react'
import { WarningTriangle } from '../pictures/WarningTriangle'
import styles from './DarkPanelWithActions.module.css'

export interface DarkPanelWithActionsProps {
  headerItems?: ReactNode[]
  headerHeight?: string
  title?: ReactNode
  subtitle?: ReactNode
  children?: ReactNode
  isWarning?: boolean
  padBody?: boolean
  /** A control at the left end of the button row. */
  infoButton?: ReactNode
  buttons?: ReactNode[]
  panelWidth?: string
  /** The id that the subtitle gets, so that a dialog can name it as its explanation. */
  subtitleId?: string
}

function keyed(items: ReactNode[]): ReactNode[] {
  // biome-ignore lint/suspicious/noArrayIndexKey: the row never reorders its items.
  return items.map((item, index) => <div key={index}>{item}</div>)
}

/**
 * The layout of the dark dialogs, also used by flyouts: a header, a body and a row of buttons. The dark ground is
 * that of the dialog or flyout around it.
 */
export function DarkPanelWithActions({
  headerItems = [],
  headerHeight = '56px',
  title,
  subtitle,
  children,
  isWarning = false,
  padBody = true,
  infoButton,
  buttons = [],
  panelWidth = 'fit-content',
  subtitleId,
}: DarkPanelWithActionsProps) {
  return (
    <div className={styles.panel} style={{ width: panelWidth }}>
      {headerItems.length > 0 && (
        <div className={styles.header} style={{ height: headerHeight }}>
          {keyed(headerItems)}
        </div>
      )}
      <div className={`${styles.body} ${padBody ? styles.padded : ''}`}>
        {isWarning && <WarningTriangle />}
        <div className={styles.content}>
          {title && <div className={styles.title}>{title}</div>}
          {subtitle && (
            <div className={styles.subtitle} id={subtitleId}>
              {subtitle}
            </div>
          )}
          {children}
        </div>
      </div>
      {(buttons.length > 0 || infoButton) && (
        <div className={styles.actions}>
          <div className={styles.info}>{infoButton}</div>
          {keyed(buttons)}
        </div>
      )}
    </div>
  )
}
