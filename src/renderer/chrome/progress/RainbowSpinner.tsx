import { rainbowGradientStops } from '../../resources/visualConstants'
import styles from './RainbowSpinner.module.css'

const background = `conic-gradient(transparent 20%, ${rainbowGradientStops.join(', ')})`

/** Only a picture: the text beside it tells what is waited for. */
export const RainbowSpinner = ({ size }: { size: number }) => (
  <span className={styles.spinner} style={{ width: size, height: size, background }} aria-hidden="true" />
)
