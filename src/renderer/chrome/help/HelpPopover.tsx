import {
  type ComponentType,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { createPortal } from 'react-dom'
import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { HelpPages } from './HelpPages'
import styles from './HelpPopover.module.css'
import { type HelpLocation, helpConfig } from './helpConfig'
import { placePopover } from './placePopover'

interface HelpPopoverProps {
  location: HelpLocation
  alwaysShow?: boolean
  /** For a control that has something to explain only at times. */
  isOff?: boolean
  /** One element: the control. */
  children: ReactNode
}

/** Explains a control while the pointer rests on it and the tips are on. It takes no room in the layout. */
export function HelpPopover({ location, alwaysShow = false, isOff = false, children }: HelpPopoverProps) {
  const hasTips = useSettingsStore(state => state.showEnhancedHelp && !isOff)
  const [isHovered, setIsHovered] = useState(false)
  const wrapper = useRef<HTMLDivElement>(null)
  return (
    // biome-ignore lint/a11y: it only hears what happens to its control.
    <div
      ref={wrapper}
      className={styles.wrapper}
      onMouseEnter={() => setIsHovered(hasTips)}
      onMouseLeave={() => setIsHovered(false)}
      onClick={() => setIsHovered(false)}
    >
      {children}
      {(alwaysShow || (hasTips && isHovered)) &&
        createPortal(<Popover location={location} wrapper={wrapper} />, document.body)}
    </div>
  )
}

export const withHelp = <Props extends object>(location: HelpLocation, Control: ComponentType<Props>) =>
  function WithHelp({ alwaysShow, ...props }: Props & Pick<HelpPopoverProps, 'alwaysShow'>) {
    return (
      <HelpPopover location={location} alwaysShow={alwaysShow}>
        <Control {...(props as Props)} />
      </HelpPopover>
    )
  }

function Popover({ location, wrapper }: { location: HelpLocation; wrapper: RefObject<HTMLElement | null> }) {
  const entry = helpConfig[location]
  const frame = useRef<HTMLDivElement>(null)
  const [place, setPlace] = useState<ReturnType<typeof placePopover>>()
  const [isControlSeen, setIsControlSeen] = useState(true)

  useLayoutEffect(() => {
    const follow = () => {
      const control = wrapper.current?.firstElementChild?.getBoundingClientRect()
      const size = { width: window.innerWidth, height: window.innerHeight }
      if (control && frame.current) setPlace(placePopover(entry, control, frame.current.offsetHeight, size))
    }
    const listening = new AbortController()
    // Its first report comes before the first frame is drawn.
    const observer = new ResizeObserver(follow)
    observer.observe(document.body)
    window.addEventListener('scroll', follow, { capture: true, signal: listening.signal })
    return () => {
      observer.disconnect()
      listening.abort()
    }
  }, [entry, wrapper])

  // It would follow a control that is scrolled away over the header and the menus.
  useEffect(() => {
    const control = wrapper.current?.firstElementChild
    if (!control) return
    const observer = new IntersectionObserver(reports => setIsControlSeen(reports.at(-1)!.isIntersecting))
    observer.observe(control)
    return () => observer.disconnect()
  }, [wrapper])

  const keepInside = (event: { stopPropagation(): void }) => event.stopPropagation()
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps its clicks from the control.
    <div
      ref={frame}
      role="tooltip"
      className={`${styles.frame} ${classNames.eventHandlingBoundary}`}
      data-side={place?.side ?? 'below'}
      data-towards={entry.horizontalPosition}
      style={{
        ...place?.style,
        zIndex: zIndex.help,
        visibility: place && isControlSeen ? undefined : 'hidden',
      }}
      onClick={keepInside}
      onDoubleClick={keepInside}
    >
      <div className={styles.card}>
        <HelpPages pages={entry.content} />
      </div>
    </div>
  )
}
