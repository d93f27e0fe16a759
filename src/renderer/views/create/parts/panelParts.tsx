// What the panels of the flyout are made of. A panel is a column: header, a body that takes the room, and footer.
import type { HTMLAttributes } from 'react'
import { ButtonElement, type ButtonElementProps } from '../../../stylekit/ButtonElement'
import styles from './panelParts.module.css'

function styled(Element: 'div' | 'span' | 'h2' | 'h3', look: string | undefined) {
  return ({ className = '', ...others }: HTMLAttributes<HTMLElement>) => (
    <Element {...others} className={`${look} ${className}`} />
  )
}

export const PanelHeader = styled('div', styles.header)
export const PanelHeaderTitle = styled('h2', styles.title)
export const LeftAlignFlyoutHeaderTitle = styled('h2', `${styles.title} ${styles.leftTitle}`)
export const PanelFooter = styled('div', styles.footer)
export const SpinnerPanel = styled('div', styles.spinnerPanel)
export const Subheading = styled('h3', styles.subheading)
export const MainButtonText = styled('span', styles.buttonText)
export const CtaMainButtonText = styled('span', `${styles.buttonText} ${styles.callToAction}`)

/** Holds a glyph, which beside a `CtaMainButtonText` takes its colour, and a label. */
export const MainButton = ({ className = '', ...others }: ButtonElementProps) => (
  <ButtonElement buttonType="dark" {...others} className={`${styles.mainButton} ${className}`} />
)
