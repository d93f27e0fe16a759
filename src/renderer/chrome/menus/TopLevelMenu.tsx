import { type MouseEvent, useEffect, useRef, useState } from 'react'
import { lookForDevices } from '../../foundation/media/lookForDevices'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { useOpenLayer } from '../controls/useOpenLayer'
import { createTemplate } from './applicationMenu'
import type { MenuItemTemplate } from './menuItems'
import styles from './WinMenu.module.css'
import { WinMenuTopDropdown } from './WinMenuTopDropdown'

const noMenu = -1
/** All keys but Escape do nothing here: the menu that is opened with a key is drawn by the shell. */
const isUsedUp = ({ key }: KeyboardEvent) => key !== 'Escape'

/** The tabs of the menu bar. Each menu shows the states of the moment it was opened, and the devices as they come. */
export function TopLevelMenu() {
  const [openIndex, setOpenIndex] = useState(noMenu)
  const bar = useRef<HTMLDivElement>(null)
  const isOpen = openIndex !== noMenu
  const close = () => setOpenIndex(noMenu)
  useOpenLayer(bar, close, isOpen, isUsedUp)
  useSettingsStore(settings => settings.inputDevices)
  useSettingsStore(settings => settings.outputDevices)
  useEffect(() => {
    if (isOpen) lookForDevices()
  }, [isOpen])

  const handleDropdownClick = (event: MouseEvent, item: MenuItemTemplate) => {
    // The tab around the item would close or open the menu once more.
    event.stopPropagation()
    const { submenu = [], enabled = true, type, click } = item
    if (submenu.length === 0 && (enabled || type === 'checkbox' || type === 'radio')) close()
    if (enabled) click?.()
  }

  return (
    <div ref={bar} className={styles.tabs} role="menubar">
      {createTemplate().map((menu, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: keys reach the commands through their shortcuts
        // biome-ignore lint/a11y/noStaticElementInteractions: the tab inside has the role
        <div
          key={menu.label}
          className={`${styles.tab} ${classNames.eventHandlingBoundary}`}
          onClick={() => setOpenIndex(index === openIndex ? noMenu : index)}
          onMouseEnter={() => isOpen && setOpenIndex(index)}
        >
          <WinMenuTopDropdown menu={menu} isOpen={index === openIndex} onItemClick={handleDropdownClick} />
        </div>
      ))}
    </div>
  )
}
