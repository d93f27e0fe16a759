import { classNames } from '../../../foundation/screen/interfaceConstants'
import styles from './words.module.css'

/** Where the next letter is typed. A new one at each place, so that it doesn't arrive in the dark half of its blink. */
export function ScriptCursor({ x }: { x: number }) {
  return <span key={x} className={`${styles.scriptCursor} ${classNames.scriptCursor}`} style={{ left: x }} />
}
