/*
 * Small pieces shared by the body, header and footer of the clone steps, and by the clone entries
 * of the voice list. The steps all take the same two props: `creation` to act on, and `state`, the
 * snapshot to draw.
 */
import { LineDrawing } from '../../../chrome/pictures/LineDrawing'
import { openRedirect } from '../../../foundation/cloud/redirects'
import { useSigninStore } from '../../../foundation/cloud/signIn/useSigninStore'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { Avatar } from '../../../stylekit/Avatar'
import type { ButtonElementProps } from '../../../stylekit/ButtonElement'
import type { NvxAvatarSize } from '../../../stylekit/enumerations'
import { MainButton } from '../parts/panelParts'
import type { CloneCreation, CloneCreationState } from './CloneCreation'
import styles from './VoiceCloneCreateView.module.css'

export interface StepProps {
  creation: CloneCreation
  state: CloneCreationState
}

export function FlowButton({
  place,
  ...others
}: ButtonElementProps & { place?: 'left' | 'center' | 'right' }) {
  // `className` follows the spread, so a class passed by the caller is replaced by that of the
  // place, or by none without a place.
  return <MainButton {...others} className={place && styles[place]} />
}

export const LearnMoreLink = ({ children }: { children: string }) => (
  <button
    type="button"
    className={`${styles.link} ${sharedStyles.keyboardFocusOutlineStyling}`}
    onClick={() => openRedirect('LearnMore')}
  >
    {children}
  </button>
)

export function UserAvatar(props: { size: NvxAvatarSize; className?: string }) {
  // Read from the sign-in store with one selector per value, so that only a change of name or
  // picture draws the avatar again.
  const name = useSigninStore(state => state.userProfileDisplayName)
  const picture = useSigninStore(state => state.userProfileImageUrl)
  return <Avatar {...props} userDisplayName={name ?? ''} avatarImageUrl={picture} />
}

/** Somebody speaking. */
export const VoiceCloneIcon = () => (
  <LineDrawing
    width={28}
    height={24}
    strokeWidth={1.8}
    path="M1.5 22c0-4.2 3.4-6.5 8-6.5s8 2.3 8 6.5M19 5a5 5 0 0 1 0 6M23 2a10 10 0 0 1 0 12"
  >
    <circle cx={9.5} cy={7.5} r={4.5} />
  </LineDrawing>
)
