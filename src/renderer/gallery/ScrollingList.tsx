import { useRef } from 'react'
import { PortalTooltip } from '../chrome/controls/PortalTooltip'
import { useIsSticky } from '../chrome/controls/useIsSticky'
import styles from './Gallery.module.css'

const voices = ['Ada', 'Grace', 'Ivan', 'Lucia']

/** Its headings know when they are stuck to its top, and it doesn't clip the tooltips of its rows. */
export function ScrollingList() {
  const list = useRef<HTMLDivElement>(null)
  return (
    <div ref={list} className={styles.scrollingList}>
      {['Favorites', 'All Voices'].map(title => (
        <section key={title}>
          <Heading title={title} />
          {voices.map(voice => (
            <PortalTooltip
              key={voice}
              content={`The voice ${voice}`}
              getContainerBounds={() => list.current?.getBoundingClientRect()}
              onShow={hide => list.current?.addEventListener('scroll', hide, { once: true })}
            >
              <div className={styles.scrollingRow}>{voice}</div>
            </PortalTooltip>
          ))}
        </section>
      ))}
    </div>
  )
}

function Heading({ title }: { title: string }) {
  const { stickyElementRef, isSticky } = useIsSticky<HTMLHeadingElement>()
  return (
    <h4 ref={stickyElementRef} className={isSticky ? styles.stuckHeading : undefined}>
      {title}
    </h4>
  )
}
