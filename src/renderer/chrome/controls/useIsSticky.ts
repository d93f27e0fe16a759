import { type RefObject, useEffect, useRef, useState } from 'react'

/** The nearest element, itself included, whose content is taller than what it shows. */
export function getScrollParent(element: Element | null): Element | null {
  if (!element || element.scrollHeight > element.clientHeight) return element
  return getScrollParent(element.parentElement)
}

/** Tells whether a sticky heading is stuck to the top of its scrolling list. */
export function useIsSticky<Heading extends HTMLElement>(): {
  stickyElementRef: RefObject<Heading | null>
  isSticky: boolean
} {
  const stickyElementRef = useRef<Heading>(null)
  const [isSticky, setIsSticky] = useState(false)

  useEffect(() => {
    const heading = stickyElementRef.current
    const list = getScrollParent(heading)
    if (!heading || !list || typeof IntersectionObserver === 'undefined') return

    // The list's edge moves in by a pixel: a stuck heading is then never wholly visible.
    const observer = new IntersectionObserver(
      ([entry]) => {
        const { rootBounds, boundingClientRect, intersectionRatio } = entry!
        setIsSticky(rootBounds ? boundingClientRect.top < rootBounds.top : intersectionRatio < 1)
      },
      { root: list, rootMargin: '-1px 0px 0px 0px', threshold: 1 },
    )
    const observeOnceScrolled = () => {
      if (list.scrollTop <= 0) return
      list.removeEventListener('scroll', observeOnceScrolled)
      observer.observe(heading)
    }
    // A heading that rests at the top of an untouched list is not stuck.
    list.addEventListener('scroll', observeOnceScrolled)
    observeOnceScrolled()
    return () => {
      list.removeEventListener('scroll', observeOnceScrolled)
      observer.disconnect()
    }
  }, [])

  return { stickyElementRef, isSticky }
}
