/*
 * Draws a tab's label and, while it is open, a dropdown with a second heading and the item list
 * over an SVG outline. The outline depends on measured sizes, so a first drawing still has the old
 * or empty path; the layout effect then measures and sets the new one before the browser paints.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { svgDefIds } from '../../resources/visualConstants'
import type { MenuItemTemplate } from './menuItems'
import styles from './WinMenu.module.css'
import { type ItemClickHandler, WinMenuItemList } from './WinMenuItemList'

const dropdownBorderRadius = 8
const dropdownTopOffset = 4

interface WinMenuTopDropdownProps {
  menu: MenuItemTemplate
  isOpen: boolean
  onItemClick: ItemClickHandler
}

/** One tab of the menu bar. Open, it grows into its dropdown, with one outline around both. */
export function WinMenuTopDropdown({ menu, isOpen, onItemClick }: WinMenuTopDropdownProps) {
  const heading = useRef<HTMLDivElement>(null)
  const dropdown = useRef<HTMLDivElement>(null)
  const [outline, setOutline] = useState('')

  // The texts decide the size, so it is known only after each drawing.
  useLayoutEffect(() => {
    // Both refs are null while the menu is closed. React skips a state that equals the last one,
    // so an unchanged string ends the round and the effect doesn't loop.
    if (heading.current && dropdown.current) setOutline(drawOutline(heading.current, dropdown.current))
  })

  // Stands after the hooks, which must run in the same order at each drawing.
  if (!menu.submenu) return null
  return (
    <>
      <div
        className={styles.tabLabel}
        role="menuitem"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        tabIndex={-1}
      >
        {menu.label}
      </div>
      {isOpen && (
        <div ref={dropdown} className={styles.dropdown}>
          <svg className={styles.outline} aria-hidden="true">
            <path d={outline} fill={`url(#${svgDefIds.mainVoxGradient})`} />
          </svg>
          <div ref={heading} className={styles.heading} aria-hidden="true">
            {menu.label}
          </div>
          <WinMenuItemList items={menu.submenu} label={menu.label} onItemClick={onItemClick} />
        </div>
      )}
    </>
  )
}

/** The tab flows into the box below it through a concave corner. */
function drawOutline(heading: HTMLElement, dropdown: HTMLElement): string {
  // For a heading of 60 by 32 and a dropdown of 200 by 150, the tab's right edge is at 60 and runs
  // down to 20, bends outwards to (68, 28), and the box ends at 200 and 146.
  const radius = dropdownBorderRadius
  const tabWidth = heading.offsetWidth
  const tabHeight = heading.offsetHeight - dropdownTopOffset
  const width = dropdown.offsetWidth
  const height = dropdown.offsetHeight - dropdownTopOffset
  // x and y are signs: corner(1, -1) gives a8,8 0 0 1 8,-8. A concave corner flips the sweep flag.
  const corner = (x: number, y: number, isConcave = false) =>
    `a${radius},${radius} 0 0 ${isConcave ? 0 : 1} ${x * radius},${y * radius}`
  return [
    `M0,${radius}`,
    corner(1, -1),
    `H${tabWidth - radius}`,
    corner(1, 1),
    `V${tabHeight - radius}`,
    corner(1, 1, true),
    `H${width - radius}`,
    corner(1, 1),
    `V${height - radius}`,
    corner(-1, 1),
    `H${radius}`,
    corner(-1, -1),
    'Z',
  ].join('')
}
