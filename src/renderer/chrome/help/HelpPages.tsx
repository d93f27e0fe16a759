/*
 * Draws the inside of a help popover: the current page and, if there are several, arrows and one
 * dot for each page. The index of the shown page is the only state, and both arrows and dots
 * change it. The pages come from helpConfig, and a link on them opens its target through
 * openRedirect.
 */
import { useState } from 'react'
import { openRedirect } from '../../foundation/cloud/redirects'
import { firstHotKey } from '../../foundation/commands/commandTable'
import { strings } from '../../resources/strings'
import { ArrowLeft16x16Glyph, ArrowRight16x16Glyph } from '../../stylekit/glyphs'
import styles from './HelpPopover.module.css'
import type { HelpPage } from './helpConfig'

/** One page, or several to leaf through in a ring. All lie in one place, so the arrows stay under the pointer. */
export function HelpPages({ pages }: { pages: readonly HelpPage[] }) {
  const [shown, setShown] = useState(0)
  // Adding the length keeps the remainder from going negative: with three pages, going back from 0
  // gives (0 - 1 + 3) % 3 = 2, the last one.
  const turn = (step: number) => setShown((shown + step + pages.length) % pages.length)
  // The other pages stay mounted and are made inert, so that their links can't be clicked or
  // reached with the keyboard.
  return (
    <>
      <div className={styles.pages}>
        {pages.map((page, index) => (
          <div key={page.header} inert={index !== shown}>
            {createPopoverBody(page)}
          </div>
        ))}
      </div>
      {pages.length > 1 && (
        <div className={styles.paging}>
          <button type="button" aria-label={strings.find.previous} onClick={() => turn(-1)}>
            <ArrowLeft16x16Glyph />
          </button>
          {pages.map(({ header }, index) => (
            <button
              key={header}
              type="button"
              className={styles.dot}
              aria-label={header}
              aria-current={index === shown}
              onClick={() => setShown(index)}
            />
          ))}
          <button type="button" aria-label={strings.find.next} onClick={() => turn(1)}>
            <ArrowRight16x16Glyph />
          </button>
        </div>
      )}
    </>
  )
}

/**
 * The default link text also applies where text is present but undefined, as helpConfig's page()
 * leaves it. Targets serve as keys, so one page shouldn't link to the same target twice.
 */
function createPopoverBody({ header, detail, Picture, hotkeyCommand, links = [] }: HelpPage) {
  const hotKey = hotkeyCommand && firstHotKey(hotkeyCommand)
  return (
    <>
      {Picture && (
        <svg className={styles.picture} viewBox="0 0 316 132" aria-hidden={true}>
          <Picture />
        </svg>
      )}
      <div className={styles.texts}>
        <div className={styles.header}>
          {header}
          {hotKey && <kbd>{hotKey}</kbd>}
        </div>
        {detail}
        {links.map(({ target, text = strings.help.learnMore.default }) => (
          <button key={target} type="button" className={styles.link} onClick={() => openRedirect(target)}>
            {text}
          </button>
        ))}
      </div>
    </>
  )
}
