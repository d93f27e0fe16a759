// What the avatar panel shows in the place of its actors, or over them.
import { strings } from '../../../resources/strings'
import { FlyoutErrorState } from '../parts/FlyoutErrorState'
import { GenerateAvatarGlyph, NothingFoundPicture, StyledAddAvatarIcon } from '../parts/flyoutGlyphs'
import { RedirectLink } from '../parts/ProviderListWarning'
import { CtaMainButtonText, MainButton, MainButtonText } from '../parts/panelParts'
import { TransparentOverlayDialog } from '../parts/TransparentOverlayDialog'

const texts = strings.generateAvatar
const { errors, filtering } = texts

/**
 * The panel returns this in place of everything, so the header, the filters and the footer are
 * gone too.
 */
export const AvatarsUnavailable = () => (
  <FlyoutErrorState
    heading={errors.avatarsUnavailableHeading}
    subheadings={[errors.avatarsUnavailableSubheading1, errors.avatarsUnavailableSubheading2]}
  />
)

export function AvatarsBanned() {
  // Cuts the sentence at the link's words, so that the link can stand inside it: "Open a ticket
  // now" cut at "a ticket" gives "Open " and " now". If the words don't occur, after is undefined,
  // which React leaves out, and the link follows the whole sentence.
  const [before, after] = errors.userBannedSubheading2.split(errors.supportTicketHyperlink)
  const advice = (
    <>
      {before}
      <RedirectLink target="SupportTicket">{errors.supportTicketHyperlink}</RedirectLink>
      {after}
    </>
  )
  return (
    <FlyoutErrorState
      heading={errors.avatarsUnavailableHeading}
      subheadings={[errors.userBannedSubheading1, advice]}
    />
  )
}

/**
 * Takes only the list's place; the search and filter stay above it, so the user can widen them
 * again.
 */
export const NoAvatarsFound = () => (
  <FlyoutErrorState
    glyph={<NothingFoundPicture />}
    heading={filtering.noAvatarsFoundHeading}
    subheadings={[filtering.noAvatarsFoundSubheading]}
  />
)

/**
 * Has a single button, as the stored avatar's provider is no longer supported and only another
 * actor can help.
 */
export const RetiredAvatarOverlay = ({ onSelectNew }: { onSelectNew: () => void }) => (
  <TransparentOverlayDialog
    heading={texts.deprecatedAvatarHeading}
    subHeading={texts.deprecatedAvatarSubheading}
    buttons={
      <MainButton onClick={onSelectNew}>
        <StyledAddAvatarIcon />
        <CtaMainButtonText>{texts.selectNewAvatarButton}</CtaMainButtonText>
      </MainButton>
    }
  />
)

/**
 * The first button merely lifts the overlay, to let the user pick in the panel. The second starts
 * at once with the stored actor, without a further choice.
 */
export const RegenerateOverlay = (props: { onSelectNew: () => void; onRegenerate: () => void }) => (
  <TransparentOverlayDialog
    heading={texts.regenerateOverlayDialog}
    buttons={
      <>
        <MainButton onClick={props.onSelectNew}>
          <StyledAddAvatarIcon />
          <MainButtonText>{texts.selectNewAvatarButton}</MainButtonText>
        </MainButton>
        <MainButton onClick={props.onRegenerate}>
          <GenerateAvatarGlyph />
          <CtaMainButtonText>{texts.regenerateAvatarButton}</CtaMainButtonText>
        </MainButton>
      </>
    }
  />
)
