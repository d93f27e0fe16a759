/*
 * Shows a button with the current choice and, while open, a list of options whose rows may open a
 * flyout of further ones. DropdownList owns the open state; OpenList exists only while the list is
 * shown, so its active row, scroll position and flyout start afresh at each opening. Clicks on
 * rows and the keys from useListKeys end in the same choose function. The list and the flyout
 * share the helpers for height, focus and row ids, and one of them has the keys at a time.
 */
import {
  type CSSProperties,
  type ReactElement,
  type RefObject,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { ButtonElement } from '../../../stylekit/ButtonElement'
import { UpAndDownCaret } from '../../pictures/dropdownPictures'
import { useOpenLayer } from '../useOpenLayer'
import styles from './Dropdown.module.css'
import { DropdownListItem, type DropdownOption } from './DropdownListItem'
import { useActiveRow } from './useActiveRow'
import { useListHeightLimit } from './useListHeightLimit'
import { useListKeys } from './useListKeys'

export type { DropdownOption }

export interface DropdownListProps {
  options: DropdownOption[]
  onChange: (id: string) => void
  /** Whether choosing a row closes the list. */
  onSelectShouldClose?: (id: string) => boolean
  /**
   * Matters only for a choice that closes the list: the list is then gone from the page before
   * onChange runs.
   */
  closeBeforeChange?: boolean
  /** The button's text; else the label of the selected option. */
  selectedTitle?: string
  italicizeSelection?: boolean
  tooltip?: string
  /** Replaces the standard button. */
  buttonElement?: ReactElement
  buttonType?: string
  bordered?: boolean
  width?: number
  /** The least width of the open list. */
  openWidth?: number
  flyoutWidth?: number
  alignment?: 'default' | 'top-left' | 'bottom-left' | 'bottom-right'
  topGap?: number
  maxHeight?: string
  /** Kept free between the list and the window's lower edge. */
  windowMaxHeightPadding?: number
  isDisabled?: boolean
  /** While `shouldUseAlt` is set, a click on the button runs the callback and opens nothing. */
  altOpenCallbackData?: { shouldUseAlt: boolean; callback: () => void }
  /** Called when the button appears, too. */
  onIsOpenChange?: (isOpen: boolean) => void
  optionsAreSelectable?: boolean
  'aria-label'?: string
  'aria-labelledby'?: string
}

const defaultWidth = 148
const dropdownRightOffset = 8
const dropdownPadding = 2
/** How far a flyout covers the edge of a list that scrolls. */
const flyoutOverlap = 16

/**
 * Anchors one corner of the list, in pixels. A positive topGap lowers the list in all four cases:
 * 30 gives top: 30 or bottom: -30, and a negative bottom pushes the box below the edge.
 */
function listPlacement(
  alignment: NonNullable<DropdownListProps['alignment']>,
  topGap: number,
): CSSProperties {
  return {
    default: { top: topGap, right: -dropdownRightOffset },
    'top-left': { top: topGap, left: 0 },
    'bottom-left': { bottom: -topGap, left: 0 },
    'bottom-right': { bottom: -topGap, right: 0 },
  }[alignment]
}

/**
 * Looks through the main rows before the flyouts' rows, so a selected main row wins over a
 * selected one in a flyout. With nothing selected the text is empty.
 */
function selectedLabel(options: DropdownOption[]): string {
  const subOptions = options.flatMap(option => option.subOptions ?? [])
  return [...options, ...subOptions].find(option => option.isSelected)?.label ?? ''
}

/** A button that shows the current choice and opens a list of the others. */
export function DropdownList(props: DropdownListProps) {
  const { options, buttonElement, altOpenCallbackData, onIsOpenChange, isDisabled = false } = props
  const [isOpen, setIsOpen] = useState(false)
  const control = useRef<HTMLDivElement>(null)
  const titleId = useId()

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a change of the open state is reported.
  useEffect(() => {
    // React would call what the callback happens to return.
    onIsOpenChange?.(isOpen)
  }, [isOpen])

  const toggle = () => {
    // The aria-disabled attribute alone does not stop clicks, so the state is checked here.
    if (isDisabled) return
    if (altOpenCallbackData?.shouldUseAlt) altOpenCallbackData.callback()
    else setIsOpen(!isOpen)
  }
  // Asks onSelectShouldClose before onChange runs, so its answer rests on the state before the
  // change. Without that callback each choice closes the list.
  const choose = (id: string) => {
    const shouldClose = props.onSelectShouldClose?.(id) ?? true
    // flushSync takes the list off the page at once; a plain state update would wait until after
    // onChange.
    if (shouldClose && props.closeBeforeChange) flushSync(() => setIsOpen(false))
    props.onChange(id)
    if (shouldClose) setIsOpen(false)
  }

  return (
    <div
      ref={control}
      className={`${styles.control} ${isDisabled ? styles.disabled : ''}`}
      title={props.tooltip}
    >
      {buttonElement ? (
        // biome-ignore lint/a11y: the given element is the control; its clicks are only heard here.
        <div onClick={toggle} inert={isDisabled}>
          {buttonElement}
        </div>
      ) : (
        <ButtonElement
          className={styles.button}
          buttonType={props.buttonType ?? 'dark-solid'}
          bordered={props.bordered}
          style={{ width: props.width ?? defaultWidth }}
          aria-label={props['aria-label']}
          aria-labelledby={props['aria-labelledby']}
          // Where the button has a name of its own, its text tells the current choice.
          aria-describedby={props['aria-label'] || props['aria-labelledby'] ? titleId : undefined}
          aria-expanded={isOpen}
          aria-haspopup="listbox"
          aria-disabled={isDisabled}
          tabIndex={isDisabled ? -1 : undefined}
          onClick={toggle}
        >
          <span id={titleId} className={`${styles.title} ${props.italicizeSelection ? styles.italic : ''}`}>
            {props.selectedTitle ?? selectedLabel(options)}
          </span>
          <UpAndDownCaret />
        </ButtonElement>
      )}
      {isOpen && !isDisabled && (
        <OpenList {...props} control={control} onChoose={choose} onClose={() => setIsOpen(false)} />
      )}
    </div>
  )
}

interface OpenListProps extends DropdownListProps {
  /** The button with its list. */
  control: RefObject<HTMLElement | null>
  onChoose: (id: string) => void
  onClose: () => void
}

function OpenList({
  control,
  options,
  buttonElement,
  alignment = 'default',
  openWidth = defaultWidth,
  flyoutWidth = openWidth,
  topGap = 0,
  maxHeight,
  windowMaxHeightPadding = 0,
  optionsAreSelectable = true,
  onChoose,
  onClose,
  ...props
}: OpenListProps) {
  const list = useRef<HTMLDivElement>(null)
  const listId = useId()
  const heightLimit = useListHeightLimit(list, maxHeight, windowMaxHeightPadding + 2 * dropdownPadding)
  // Follows the list only while a flyout is open; showFlyout reads the current value when it opens
  // one.
  const [scrollTop, setScrollTop] = useState(0)
  // Holds the row's id rather than the option, so that each render takes the sub-options from the
  // current options.
  const [flyout, setFlyout] = useState<{ id: string; rowTop: number; left: number }>()
  const flyoutOption = options.find(option => option.id === flyout?.id)

  const showFlyout = ({ id, subOptions }: DropdownOption) => {
    if (!subOptions?.length) return setFlyout(undefined)
    // The flyout lies outside the scrolling list, so its place is worked out from offsets. A list
    // at top 30 and a row 100 into it give 30 + 100 - 2 = 128; with the list scrolled by 40, the
    // flyout is drawn at 128 - 40 = 88.
    const { offsetLeft, offsetTop, offsetWidth } = list.current!
    // A set height limit counts as scrolling here, even where the rows would fit. A list 148
    // pixels wide at left 0 then puts the flyout at 148 - 16 = 132.
    const overlap = heightLimit !== undefined && !buttonElement ? flyoutOverlap : 0
    setScrollTop(list.current!.scrollTop)
    setFlyout({
      id,
      rowTop:
        offsetTop + document.getElementById(getRowId(listId, options, id)!)!.offsetTop - dropdownPadding,
      left: offsetLeft + offsetWidth - overlap,
    })
  }

  const keys = useListKeys({ options, flyoutOption, showFlyout, onChoose, onClose })
  const activeRow = getRowId(listId, options, keys.activeId)
  useOpenLayer(control, onClose, true, keys.takeKey)
  // The list gives up its claim to the focus while the keys are in the flyout, whose own call
  // takes over; when they come back, the list is focused again.
  useActiveRow(list, keys.flyoutId === undefined, activeRow, heightLimit)

  // Disabled rows and headings have no click handler, so their clicks end here instead of reaching
  // the elements around the dropdown. In the default alignment the least width grows by the 8
  // pixels that the list sticks out on the right: 148 + 8 = 156.
  return (
    // biome-ignore lint/a11y: this only keeps the clicks on rows inside.
    <div onClick={event => event.stopPropagation()}>
      <div
        ref={list}
        className={`${styles.list} ${sharedStyles.lightScrollbarStyles}`}
        role="listbox"
        tabIndex={-1}
        aria-activedescendant={activeRow}
        aria-label={props['aria-label']}
        aria-labelledby={props['aria-labelledby']}
        style={{
          ...listPlacement(alignment, topGap),
          minWidth: alignment === 'default' ? openWidth + dropdownRightOffset : openWidth,
          maxHeight: heightLimit,
          overflowY: heightLimit === undefined ? undefined : 'auto',
        }}
        onScroll={flyout && (event => setScrollTop(event.currentTarget.scrollTop))}
      >
        {options.map((option, index) => (
          <DropdownListItem
            key={option.id}
            option={option}
            rowId={`${listId}${index}`}
            isActive={option.id === keys.activeId}
            isSelectable={optionsAreSelectable}
            hasDivider={Boolean(option.isSectionStart) && index > 0}
            isFlyoutOpen={option === flyoutOption}
            onChoose={onChoose}
            onHover={() => showFlyout(option)}
          />
        ))}
      </div>
      {flyout && flyoutOption?.subOptions && (
        <Flyout
          key={flyout.id}
          label={flyoutOption.label}
          rows={flyoutOption.subOptions}
          activeId={keys.flyoutId}
          place={{ top: flyout.rowTop - scrollTop, left: flyout.left, width: flyoutWidth }}
          optionsAreSelectable={optionsAreSelectable}
          onChoose={onChoose}
        />
      )}
    </div>
  )
}

/**
 * Rebuilds the id that the row was rendered with, list id plus index: the third row of a list with
 * id "a" is "a2". The rows must therefore be the same array that is drawn, headings included. An
 * unknown or undefined id gives undefined, so no row is named as active.
 */
function getRowId(listId: string, rows: DropdownOption[], id: string | undefined): string | undefined {
  const index = rows.findIndex(row => row.id === id)
  return index < 0 ? undefined : `${listId}${index}`
}

interface FlyoutProps {
  label: string
  rows: DropdownOption[]
  /** The row that the keys are at, while they are the flyout's. */
  activeId: string | undefined
  place: { top: number; left: number; width: number }
  optionsAreSelectable: boolean
  onChoose: (id: string) => void
}

/**
 * Draws its rows without sub-options of their own and without colour codes, so no second level can
 * open.
 */
function Flyout({ label, rows, activeId, place, optionsAreSelectable, onChoose }: FlyoutProps) {
  const list = useRef<HTMLDivElement>(null)
  const listId = useId()
  const activeRow = getRowId(listId, rows, activeId)
  // Measured on mounting and after a window resize. Another row's flyout has another key in
  // OpenList, so it is mounted anew and measured at its own place.
  const maxHeight = useListHeightLimit(list, undefined, 2 * dropdownPadding)
  useActiveRow(list, activeRow !== undefined, activeRow, maxHeight)
  return (
    <div
      ref={list}
      className={`${styles.list} ${sharedStyles.lightScrollbarStyles}`}
      role="listbox"
      tabIndex={-1}
      aria-activedescendant={activeRow}
      aria-label={label}
      style={{ ...place, maxHeight, overflowY: maxHeight === undefined ? undefined : 'auto' }}
    >
      {rows.map((option, index) => (
        <DropdownListItem
          key={option.id}
          option={{ ...option, subOptions: undefined, colorCode: 'none' }}
          rowId={`${listId}${index}`}
          isActive={option.id === activeId}
          isSelectable={optionsAreSelectable}
          hasDivider={Boolean(option.isSectionStart)}
          onChoose={onChoose}
        />
      ))}
    </div>
  )
}
