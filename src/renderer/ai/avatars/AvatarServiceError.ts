import { openRedirect } from '../../foundation/cloud/redirects'
import { strings } from '../../resources/strings'
import { tell } from '../modelDialogs'

export type AvatarServiceError =
  | 'noActorsFound'
  /** The account may not use avatars. */
  | 'banned'
  | 'payloadTooLarge'
  | 'rateLimited'
  | 'unknown'
  | 'canceled'

/** Tells why there is no video, and completes when the user has read it. */
export function showAvatarErrorDialog(error: AvatarServiceError): Promise<void> {
  const { errors } = strings.generateAvatar
  switch (error) {
    case 'payloadTooLarge':
      return tell(errors.avatarsPayloadTooLargeHeading, errors.avatarsPayloadTooLargeInfoDialogError, {
        text: strings.learnMore,
        callback: () => openRedirect('HelpSplitScene'),
      })
    case 'rateLimited':
      return tell(errors.avatarsTooManyRequestsHeading, errors.avatarsTooManyRequestsInfoDialogError)
    default:
      return tell(errors.avatarsUnavailableHeading, errors.avatarsUnavailablePostGenerateInfoDialogError)
  }
}
