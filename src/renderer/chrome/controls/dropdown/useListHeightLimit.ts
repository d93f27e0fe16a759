import { type RefObject, useLayoutEffect, useState } from 'react'

/** The greatest height of an open list: what its caller allows, and no more than the window has room for. */
export function useListHeightLimit(
  list: RefObject<HTMLElement | null>,
  maxHeight: string | undefined,
  freeBelow: number,
): string | undefined {
  const [limit, setLimit] = useState(maxHeight)

  useLayoutEffect(() => {
    const limitHeight = () => {
      const element = list.current
      if (!element) return
      const room = window.innerHeight - element.getBoundingClientRect().top - freeBelow
      const isTooTall = element.scrollHeight > room
      const roomLimit = maxHeight ? `min(${maxHeight}, ${room}px)` : `${room}px`
      setLimit(isTooTall ? roomLimit : maxHeight)
    }
    limitHeight()
    window.addEventListener('resize', limitHeight)
    return () => window.removeEventListener('resize', limitHeight)
  }, [list, maxHeight, freeBelow])
  return limit
}
