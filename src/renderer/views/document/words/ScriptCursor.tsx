import { textBand } from './wordLook'
import styles from './words.module.css'

export const scriptCursorWidth = 2

/** Where the next letter is typed. */
export function ScriptCursor({ x }: { x: number }) {
  return <rect className={styles.scriptCursor} x={x} width={scriptCursorWidth} {...textBand} />
}
