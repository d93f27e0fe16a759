import type { ReactNode } from 'react'
import { useIsSticky } from '../../../chrome/controls/useIsSticky'
import styles from './listParts.module.css'

/** Stays at the top of its scrolling list while the items of its group pass beneath it. */
export function StickyHeading({ children }: { children: ReactNode }) {
  const { stickyElementRef, isSticky } = useIsSticky<HTMLDivElement>()
  return (
    <div ref={stickyElementRef} className={styles.stickyHeading} data-stuck={isSticky}>
      {children}
    </div>
  )
}
