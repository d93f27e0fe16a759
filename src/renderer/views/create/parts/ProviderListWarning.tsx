/*
 * Draws a warning strip with an optional header and a text, and builds the notice about deprecated
 * avatar providers from it. That notice ends in a link-like button, which hands its target to
 * `openRedirect`. The button is exported on its own for use within other texts.
 */
import { memo, type ReactNode } from 'react'
import type { HelpTarget } from '../../../../protocols/helpPages'
import { openRedirect } from '../../../foundation/cloud/redirects'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { strings } from '../../../resources/strings'
import { Warning24x24Glyph } from '../../../stylekit/glyphs'
import styles from './listParts.module.css'

interface ProviderListWarningProps {
  /**
   * Without it the header's element is still drawn, but empty.
   */
  header?: ReactNode
  subHeader: ReactNode
}

/** Stands above the voices or avatars that it is about. */
export const ProviderListWarning = memo(function ProviderListWarning(props: ProviderListWarningProps) {
  return (
    <div className={styles.warning} role="note">
      <span className={styles.warningStrip}>
        <Warning24x24Glyph width={20} height={20} fill="white" />
      </span>
      <div>
        <div className={styles.warningHeader}>{props.header}</div>
        {props.subHeader}
      </div>
    </div>
  )
})

export function AvatarProviderDeprecatedWarning() {
  const { deprecatedWarningHeader, deprecatedWarningSubheader } = strings.generateAvatar.avatarListSections
  // The explicit space is needed because JSX drops the line break between the text and the link,
  // and the words would run together.
  return (
    <ProviderListWarning
      header={deprecatedWarningHeader}
      subHeader={
        <>
          {deprecatedWarningSubheader}{' '}
          <RedirectLink target="avatar_retirement">{strings.learnMore}</RedirectLink>
        </>
      }
    />
  )
}

/** Words in a text that open one of the maker's pages in the browser. */
export function RedirectLink({ target, children }: { target: HelpTarget; children: ReactNode }) {
  // It has no URL of its own to put in an anchor, hence a button with the look of a link. The type
  // keeps it from submitting a form around it.
  return (
    <button
      type="button"
      className={`${styles.link} ${sharedStyles.keyboardFocusOutlineStyling}`}
      onClick={() => openRedirect(target)}
    >
      {children}
    </button>
  )
}
