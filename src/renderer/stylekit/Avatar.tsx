import { useState } from 'react'
import styles from './Avatar.module.css'
import { getDisplayTextFromUserDisplayName, getHSLCssColorFromString } from './avatarColor'
import type { NvxAvatarSize } from './enumerations'
import { getClassName } from './getClassName'
import { lightTheme } from './NvxColors'

interface AvatarProps {
  avatarImageUrl?: string
  /** Replaces the colour made from the user's id or name. */
  backgroundColor?: string
  className?: string
  size?: NvxAvatarSize
  testId?: string
  userAltText?: string
  userDisplayName?: string
  userID?: string
}

export const AvatarSizeValues: Record<NvxAvatarSize, number> = {
  small: 24,
  medium: 32,
  mediumLarge: 36,
  mediumLarge40: 40,
  mediumLarge48: 48,
  large: 64,
}

export const AvatarTextSizeValues: Record<NvxAvatarSize, number> = {
  small: 10,
  medium: 14,
  mediumLarge: 18,
  mediumLarge40: 20,
  mediumLarge48: 24,
  large: 32,
}

/** A user's round picture, or initials on a colour of the user's own. */
export function Avatar({
  avatarImageUrl,
  backgroundColor,
  className,
  size = 'medium',
  testId,
  userAltText,
  userDisplayName,
  userID,
}: AvatarProps) {
  const [imageFailed, setImageFailed] = useState(false)
  const diameter = AvatarSizeValues[size]
  const showsImage = Boolean(avatarImageUrl) && !imageFailed
  const description = userAltText || userDisplayName || ''
  const ownColor = backgroundColor || getHSLCssColorFromString(userID || userDisplayName || '')
  const part = (name: string, style?: string) =>
    className ? `${getClassName(className, name)} ${style}` : style

  return (
    <div
      className={`${getClassName(className, undefined, 'styled-avatar')} ${styles.avatar}`}
      data-test-id={testId}
      style={{ width: diameter, height: diameter, background: showsImage ? 'transparent' : ownColor }}
    >
      {showsImage ? (
        <img
          className={part('account-image-thumb', styles.image)}
          src={avatarImageUrl}
          alt={description}
          title={description}
          onError={() => setImageFailed(true)}
        />
      ) : (
        <span
          className={part('avatar-text-display', styles.initials)}
          title={description}
          style={{
            color: lightTheme.text.almostWhite,
            fontSize: AvatarTextSizeValues[size],
            lineHeight: `${diameter}px`,
          }}
        >
          {getDisplayTextFromUserDisplayName(userDisplayName)}
        </span>
      )}
    </div>
  )
}
