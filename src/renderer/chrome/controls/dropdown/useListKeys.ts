import { useRef, useState } from 'react'
import type { DropdownOption } from './DropdownListItem'
import { addLetter, findRowForKey, findRowForLetters } from './findRow'

interface OpenList {
  options: readonly DropdownOption[]
  /** The row whose flyout is open. */
  flyoutOption: DropdownOption | undefined
  /** Shows the row's flyout, or closes the open one when it has none. */
  showFlyout: (option: DropdownOption) => void
  onChoose: (id: string) => void
  onClose: () => void
}

/** The rows that the keys are at, in the list and in its flyout. `takeKey` returns whether the key is used up. */
export function useListKeys({ options, flyoutOption, showFlyout, onChoose, onClose }: OpenList) {
  const [activeId, setActiveId] = useState(() => options.find(option => option.isSelected)?.id)
  const [flyoutId, setFlyoutId] = useState<string>()
  const typed = useRef({ text: '', time: 0 })
  const isInFlyout = flyoutId !== undefined && flyoutOption !== undefined && flyoutOption.id === activeId
  const rows = (isInFlyout ? flyoutOption.subOptions : options) ?? []
  const rowId = isInFlyout ? flyoutId : activeId

  const activate = (row: DropdownOption) => {
    if (isInFlyout) return setFlyoutId(row.id)
    setActiveId(row.id)
    showFlyout(row)
  }
  const enterFlyout = () => {
    const option = options.find(({ id }) => id === activeId)
    const first = option?.subOptions && findRowForKey(option.subOptions, undefined, 'Home')
    if (!first || isInFlyout) return
    showFlyout(option)
    setFlyoutId(first.id)
  }
  const choose = () => {
    if (rowId === undefined) return
    onChoose(rowId)
    // Where the row is only the name of its flyout, the list is still open.
    enterFlyout()
  }

  const findRow = ({ key, timeStamp, ctrlKey, altKey, metaKey }: KeyboardEvent) => {
    if (key.length > 1 || ctrlKey || altKey || metaKey) return findRowForKey(rows, rowId, key)
    typed.current = addLetter(typed.current, key, timeStamp)
    return findRowForLetters(rows, rowId, typed.current.text)
  }
  const takeKey = (event: KeyboardEvent): boolean => {
    const { key, repeat } = event
    if (key === 'Tab') {
      // It goes on from the button, which has the focus again by then.
      onClose()
      return false
    }
    if (key === 'Enter' || key === ' ') {
      // The key that opened the list may still be held down.
      if (!repeat) choose()
    } else if (key === 'ArrowRight') enterFlyout()
    else if ((key === 'ArrowLeft' || key === 'Escape') && isInFlyout) setFlyoutId(undefined)
    else if (key === 'Escape') onClose()
    else {
      const row = findRow(event)
      if (row) activate(row)
    }
    return true
  }
  return { activeId, flyoutId: isInFlyout ? flyoutId : undefined, takeKey }
}
