/*
 * Draws a button with its label below the children. The remaining button props come after the
 * defaults, so a caller's title replaces the tooltip, while a className is added to the tile's
 * own.
 */
import type { ComponentProps } from 'react'
import { strings } from '../../../resources/strings'
import styles from './EffectList.module.css'

/** A picture with a name under it. */
export function Tile({
  label,
  className = '',
  children,
  ...button
}: ComponentProps<'button'> & { label: string }) {
  return (
    <button
      type="button"
      className={`${styles.tile} ${className}`}
      title={strings.tooltips.applyEffect(label)}
      {...button}
    >
      {children}
      <span className={styles.label}>{label}</span>
    </button>
  )
}

export const TileSpinner = () => <span className={styles.spinner} />
