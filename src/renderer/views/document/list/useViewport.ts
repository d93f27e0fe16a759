import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { keepRecord } from '../../../model/transcript/keepUnchanged'
import { getScrollTopShowing } from './followedWord'
import { type Band, getDrawnBand, getSectionWidth } from './listLayout'

/** Milliseconds without a scroll event after which the list counts as resting. */
const restTime = 150

interface Viewport extends Band {
  readonly sectionWidth: number
  readonly isScrolling: boolean
}

/** Follows the list's size and scroll position. Both are drawn in the frame that shows them, or it would be blank. */
export function useViewport(list: RefObject<HTMLElement | null>) {
  const [viewport, setViewport] = useState<Viewport>({
    top: 0,
    bottom: 0,
    sectionWidth: 0,
    isScrolling: false,
  })

  /** As last seen. Asking the element in the middle of an edit would lay the page out twice. */
  const seen = useRef({ scrollTop: 0, clientHeight: 0 })

  const measure = useCallback(
    (isScrolling?: boolean) => {
      const { scrollTop, clientHeight, offsetWidth } = list.current!
      seen.current = { scrollTop, clientHeight }
      const place = { ...getDrawnBand(scrollTop, clientHeight), sectionWidth: getSectionWidth(offsetWidth) }
      setViewport(old => keepRecord({ ...place, isScrolling: isScrolling ?? old.isScrolling }, old))
    },
    [list],
  )

  useLayoutEffect(() => {
    const element = list.current!
    let resting: ReturnType<typeof setTimeout> | undefined
    const onScroll = () => {
      flushSync(() => measure(true))
      clearTimeout(resting)
      resting = setTimeout(() => measure(false), restTime)
    }
    const observer = new ResizeObserver(() => flushSync(() => measure()))
    // The inner box changes with the scroll bar, which the drawing itself can bring.
    observer.observe(element, { box: 'border-box' })
    element.addEventListener('scroll', onScroll)
    measure()
    return () => {
      observer.disconnect()
      element.removeEventListener('scroll', onScroll)
      clearTimeout(resting)
    }
  }, [list, measure])

  const scrollTo = useCallback(
    (top: number) => {
      list.current!.scrollTop = top
      measure()
    },
    [list, measure],
  )

  const bringIntoView = useCallback(
    (line: Band) => {
      const { scrollTop, clientHeight } = seen.current
      const top = getScrollTopShowing(line, scrollTop, clientHeight)
      if (top !== scrollTop) scrollTo(top)
    },
    [scrollTo],
  )

  return { viewport, scrollTo, bringIntoView }
}
