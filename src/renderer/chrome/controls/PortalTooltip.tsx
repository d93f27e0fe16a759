import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import styles from './PortalTooltip.module.css'

/** The element into which the tooltips below it are drawn; the page's body where no panel names one. */
export const PortalTargetContext = createContext<Element | null>(null)

type Bounds = Pick<DOMRect, 'left' | 'top' | 'width'>

export interface PortalTooltipProps {
  /** Nothing is shown while it is empty. */
  content?: ReactNode
  /** Pixels between the tooltip and its target. */
  offset?: number
  delayMs?: number
  /** Receives an operation that hides the tooltip, each time it is shown. */
  onShow?: (hide: () => void) => void
  /** The scrolling list in which the target lives. */
  getContainerBounds?: () => Pick<DOMRect, 'top'> | undefined
  children?: ReactNode
}

const defaultOffset = 10

/** Where the tooltip's bottom centre stands, in the window. */
export function calculatePosition(
  target: Bounds,
  offset = defaultOffset,
  container?: Pick<DOMRect, 'top'>,
): { x: number; y: number } {
  const top = container ? Math.max(target.top, container.top) : target.top
  return { x: target.left + target.width / 2, y: top - offset }
}

/** In the top layer "fixed" means the window, also inside a list that contains its layout. */
const liftAboveThePage = (tooltip: HTMLElement | null) => tooltip?.showPopover()

/** A hover tooltip that scrolling lists don't clip. */
export function PortalTooltip({
  content,
  offset,
  delayMs,
  onShow,
  getContainerBounds,
  children,
}: PortalTooltipProps) {
  const target = useRef<HTMLSpanElement>(null)
  const portalTarget = useContext(PortalTargetContext)
  const delay = useRef<ReturnType<typeof setTimeout>>(undefined)
  const [position, setPosition] = useState<{ x: number; y: number }>()
  useEffect(() => () => clearTimeout(delay.current), [])

  const hide = () => {
    clearTimeout(delay.current)
    setPosition(undefined)
  }
  const show = () => {
    if (!target.current) return
    setPosition(calculatePosition(target.current.getBoundingClientRect(), offset, getContainerBounds?.()))
    onShow?.(hide)
  }
  const enter = () => {
    if (delayMs) delay.current = setTimeout(show, delayMs)
    else show()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the tooltip belongs to the control inside.
    <span ref={target} className={styles.target} onMouseEnter={enter} onMouseLeave={hide}>
      {children}
      {position &&
        content &&
        createPortal(
          <div
            ref={liftAboveThePage}
            popover="manual"
            className={styles.tooltip}
            role="tooltip"
            style={{ left: position.x, top: position.y, zIndex: zIndex.tooltip }}
          >
            {content}
          </div>,
          portalTarget ?? document.body,
        )}
    </span>
  )
}
