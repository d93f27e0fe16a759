import { type RefObject, useLayoutEffect } from 'react'

/**
 * Puts the focus on the list that has the keys, for screen readers, and scrolls to its active row. The list names that
 * row with "aria-activedescendant".
 */
export function useActiveRow(
  list: RefObject<HTMLElement | null>,
  hasKeys: boolean,
  rowId: string | undefined,
  heightLimit: string | undefined,
): void {
  useLayoutEffect(() => {
    if (hasKeys) list.current?.focus({ preventScroll: true })
  }, [list, hasKeys])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row can leave the view with the height.
  useLayoutEffect(() => {
    const row = rowId && document.getElementById(rowId)
    if (!row || !list.current) return
    const { offsetTop, offsetHeight } = row
    // Only the list: with the page, the room that was measured for it would change.
    const { scrollTop, clientHeight } = list.current
    list.current.scrollTop = Math.min(offsetTop, Math.max(scrollTop, offsetTop + offsetHeight - clientHeight))
  }, [list, rowId, heightLimit])
}
