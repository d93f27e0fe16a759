/*
 * Shows a picture, a heading and some lines of text in place of a list, with the offline message
 * as a ready-made case.
 */
import { Children, type ReactNode } from 'react'
import { strings } from '../../../resources/strings'
import { NoConnectionPicture } from './flyoutGlyphs'
import styles from './listParts.module.css'

interface FlyoutErrorStateProps {
  heading: string
  subheadings: readonly ReactNode[]
  /**
   * Left out, it becomes the no-connection picture; null shows no picture at all.
   */
  glyph?: ReactNode
  className?: string
}

/** Stands in the place of a list that can't be shown. */
export function FlyoutErrorState({
  heading,
  subheadings,
  glyph = <NoConnectionPicture />,
  className = '',
}: FlyoutErrorStateProps) {
  // `Children.map` gives the lines their keys, so callers can pass plain strings in an array.
  return (
    <div className={`${styles.errorState} ${className}`} role="status">
      {glyph}
      <h3>{heading}</h3>
      {Children.map(subheadings, line => (
        <p>{line}</p>
      ))}
    </div>
  )
}

export const OfflineNotice = () => (
  <FlyoutErrorState
    heading={strings.errorMessage.offlineDialogHeader}
    subheadings={[strings.create.offlineDialogMesssage, strings.create.offlineDialogMessageLine2]}
  />
)
