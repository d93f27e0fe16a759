import type { CSSProperties, ReactNode } from 'react'
import styles from './BasicModal.module.css'
import type { ModalTheme } from './basicModalThemes'
import type { NvxThemeNameV1V2 } from './enumerations'
import { getClassName } from './getClassName'
import { NvxStyles } from './NvxStyles'
import { Spinner } from './Spinner'

const { lg, xxl } = NvxStyles.border.radius

interface PanelHeaderProps {
  theme: ModalTheme['header']
  zIndex?: number | string
  /** The title needs more room from the edge than a button. */
  extraLeftPadding?: boolean
  className?: string
  children?: ReactNode
}

export function PanelHeader({ theme, zIndex, extraLeftPadding, className, children }: PanelHeaderProps) {
  const style: CSSProperties = {
    padding: extraLeftPadding ? '0 0.5rem 0 1rem' : '0 0.5rem',
    background: theme.background,
    color: theme.color,
    borderRadius: theme.useNewHeader ? lg : `${xxl} ${xxl} 0 0`,
    boxShadow: theme.shadow,
    borderBottom: theme.borderBottomColor && `1px solid ${theme.borderBottomColor}`,
    zIndex: typeof zIndex === 'number' ? zIndex : undefined,
  }
  return (
    <div className={`${className ?? ''} ${styles.panelHeader}`} style={style}>
      {children}
    </div>
  )
}

export function PanelTitle({ className, children }: { className?: string; children?: ReactNode }) {
  return <h2 className={`${className ?? ''} ${styles.title}`}>{children}</h2>
}

interface ModalV2HeaderContainerProps {
  isPadded: boolean
  zIndex?: number | string
  children?: ReactNode
}

/** The inset box of the new-style header. */
export function ModalV2HeaderContainer({ isPadded, zIndex, children }: ModalV2HeaderContainerProps) {
  return (
    <div style={{ position: 'relative', padding: isPadded ? '0.375rem 0.375rem 0' : undefined, zIndex }}>
      {children}
    </div>
  )
}

interface ModalLoadingSpinnerProps {
  theme: ModalTheme
  themeName: NvxThemeNameV1V2
  headerVisible: boolean
  className?: string
}

export function ModalLoadingSpinner({
  theme,
  themeName,
  headerVisible,
  className,
}: ModalLoadingSpinnerProps) {
  return (
    <div
      className={`${getClassName(className, 'loading-spinner')} ${styles.loadingOverlay}`}
      style={{ background: theme.loadingOverlay, borderRadius: headerVisible ? `0 0 ${xxl} ${xxl}` : xxl }}
    >
      <Spinner className={className} themeName={themeName} />
    </div>
  )
}
