import { type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './WinMenu.module.css'

const winMenuItemMargin = 4

/** A submenu beside the item that it is drawn in. It moves up, or to the item's other side, to stay in the window. */
export function Flyout({ children }: { children: ReactNode }) {
  const flyout = useRef<HTMLDivElement>(null)

  // The texts decide the size, so it is known only after each drawing.
  useLayoutEffect(() => {
    const element = flyout.current!
    const item = element.parentElement!.getBoundingClientRect()
    const { width, height } = element.getBoundingClientRect()
    const left = item.right + width <= window.innerWidth ? item.right : Math.max(0, item.left - width)
    const top = Math.min(item.top, window.innerHeight - height) - winMenuItemMargin
    Object.assign(element.style, { left: `${left}px`, top: `${top}px` })
  })

  return (
    <div ref={flyout} className={styles.flyout}>
      {children}
    </div>
  )
}
