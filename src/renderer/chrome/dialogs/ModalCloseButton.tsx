import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import { Close24x24Glyph } from '../../stylekit/glyphs'
import { NvxStyles } from '../../stylekit/NvxStyles'
import styles from './ModalCloseButton.module.css'

interface ModalCloseButtonProps {
  onClick: () => void
  /** The default is for a light dialog. */
  fill?: string
}

/** The cross in the top right corner of a dialog without a header. */
export function ModalCloseButton({ onClick, fill = NvxStyles.color.ui.dawn.dark }: ModalCloseButtonProps) {
  return (
    <button
      type="button"
      className={`${styles.close} ${sharedStyles.keyboardFocusOutlineStyling}`}
      title={strings.close}
      aria-label={strings.close}
      onClick={onClick}
    >
      <Close24x24Glyph fill={fill} />
    </button>
  )
}
