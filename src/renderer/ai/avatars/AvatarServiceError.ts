import { openRedirect } from '../../foundation/cloud/redirects'
import { type DialogInfoButton, showInfoDialog } from '../../foundation/dialogs/inWindowDialogs'
import { strings } from '../../resources/strings'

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
      return showAvatarNotice(
        errors.avatarsPayloadTooLargeHeading,
        errors.avatarsPayloadTooLargeInfoDialogError,
        {
          text: strings.learnMore,
          callback: () => openRedirect('HelpSplitScene'),
        },
      )
    case 'rateLimited':
      return showAvatarNotice(
        errors.avatarsTooManyRequestsHeading,
        errors.avatarsTooManyRequestsInfoDialogError,
      )
    default:
      return showAvatarNotice(
        errors.avatarsUnavailableHeading,
        errors.avatarsUnavailablePostGenerateInfoDialogError,
      )
  }
}

export async function showAvatarNotice(title: string, subtitle: string, infoButton?: DialogInfoButton) {
  const buttonOptions = [{ id: 'ok', text: strings.ok, textColor: 'yellow' } as const]
  await showInfoDialog(title, { subtitle, buttonOptions, infoButton })
}
