/*
 * Draws the items of a menu and, by recursion, of the submenus within it. Each list remembers
 * which of its items was hovered last, and that item shows its submenu in a Flyout inside its own
 * element. Choosing is left to onItemClick, which is passed down unchanged to the nested lists, so
 * one handler at the top serves the whole tree.
 */
import { type MouseEvent, useEffect, useRef, useState } from 'react'
import { CheckMark, FlyoutArrow } from '../pictures/dropdownPictures'
import { Flyout } from './Flyout'
import type { MenuItemTemplate } from './menuItems'
import styles from './WinMenu.module.css'

/** Passing over an item on the way to another one opens nothing. */
const hoverShowDelay = 150
const minLengthToShowTooltip = 50

/**
 * A submenu lies inside its parent item, so a click in it also bubbles to the parent's onClick
 * unless the handler stops it.
 */
export type ItemClickHandler = (event: MouseEvent, item: MenuItemTemplate) => void

interface WinMenuItemListProps {
  items: MenuItemTemplate[]
  label?: string
  onItemClick: ItemClickHandler
}

/** The items of one menu. A submenu opens beside its item. */
export function WinMenuItemList({ items, label, onItemClick }: WinMenuItemListProps) {
  const [activeIndex, setActiveIndex] = useState(-1)
  const hoverTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  // A timer left running would set the state of a list that is gone.
  useEffect(() => () => clearTimeout(hoverTimer.current), [])

  // Each item entered cancels the one before it, so the last one wins. Leaving the list cancels
  // nothing: an open submenu stays until another item of this list has been hovered for the delay.
  const activateSoon = (index: number) => {
    clearTimeout(hoverTimer.current)
    hoverTimer.current = setTimeout(setActiveIndex, hoverShowDelay, index)
  }

  return (
    <div className={styles.list} role="menu" aria-label={label}>
      {items.map((item, index) => (
        <WinMenuItem
          // biome-ignore lint/suspicious/noArrayIndexKey: separators have nothing else, and an open menu keeps its order
          key={index}
          item={item}
          isActive={index === activeIndex}
          onItemClick={onItemClick}
          onMouseEnter={() => activateSoon(index)}
        />
      ))}
    </div>
  )
}

interface WinMenuItemProps {
  item: MenuItemTemplate
  isActive: boolean
  onItemClick: ItemClickHandler
  onMouseEnter: () => void
}

function WinMenuItem({ item, isActive, onItemClick, onMouseEnter }: WinMenuItemProps) {
  const { label, accelerator, type, checked = false, enabled = true, visible = true, submenu } = item
  // An item without a label is a separator; from here on the label is a string that isn't empty.
  if (!label) return <hr className={styles.separator} />
  if (!visible) return null

  const isCheckable = type === 'checkbox' || type === 'radio'
  // A disabled item can become active too: that closes its neighbour's submenu but opens none of
  // its own.
  const isOpen = isActive && enabled && submenu !== undefined
  const state = enabled ? styles.enabled : styles.disabled
  // CmdOrCtrl+M is shown as Ctrl+M and announced as Control+M, the name that aria-keyshortcuts
  // uses for the key.
  const shortcut = accelerator?.replace(/^CmdOr/, '')
  const accessibility = {
    role: isCheckable ? `menuitem${type}` : 'menuitem',
    'aria-checked': isCheckable ? checked : undefined,
    'aria-disabled': !enabled,
    'aria-haspopup': submenu && ('menu' as const),
    'aria-expanded': submenu && isOpen,
    'aria-keyshortcuts': shortcut?.replace('Ctrl', 'Control'),
  }
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: keys reach the commands through their shortcuts
    // biome-ignore lint/a11y/noStaticElementInteractions: the role depends on the kind of item
    <div
      className={`${styles.item} ${state} ${checked ? styles.checked : ''}`}
      {...accessibility}
      tabIndex={-1}
      title={label.length >= minLengthToShowTooltip ? label : undefined}
      onClick={event => onItemClick(event, item)}
      onMouseEnter={onMouseEnter}
    >
      {isCheckable && <span className={styles.check}>{checked && <CheckMark />}</span>}
      <span className={styles.label}>{label}</span>
      {shortcut && (
        <span className={styles.accelerator} aria-hidden="true">
          {shortcut}
        </span>
      )}
      {submenu && (
        <span className={`${styles.arrow} ${isOpen ? styles.activeArrow : ''}`}>
          <FlyoutArrow />
        </span>
      )}
      {isOpen && (
        <Flyout>
          <WinMenuItemList items={submenu} label={label} onItemClick={onItemClick} />
        </Flyout>
      )}
    </div>
  )
}
