import { type RefObject, useLayoutEffect } from 'react'

const focusableSelector = [
  'a[href]',
  'button:enabled',
  'input:enabled',
  'select:enabled',
  'textarea:enabled',
  'iframe',
  'summary',
  '[contenteditable="true"]',
  '[tabindex]',
].join(',')

/** The containers that hold the focus, innermost last. Only the last one acts. */
const activeTraps: HTMLElement[] = []

function focusableElements(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(focusableSelector)].filter(
    element => element.tabIndex >= 0 && element.checkVisibility({ visibilityProperty: true }),
  )
}

function focusInside(container: HTMLElement): void {
  const focused = document.activeElement
  if (container.contains(focused) && !focused?.matches(':disabled')) return
  // A dialog without controls still has to hear its keys.
  const target =
    focusableElements(container)[0] ?? container.querySelector<HTMLElement>('[tabindex]') ?? container
  if (target === container) container.tabIndex = -1
  target.focus({ preventScroll: true })
}

function wrapTab(event: KeyboardEvent): void {
  const container = activeTraps.at(-1)
  if (event.key !== 'Tab' || !container) return
  const elements = focusableElements(container)
  const focused = document.activeElement
  const edge = event.shiftKey ? elements[0] : elements.at(-1)
  const staysInside = container.contains(focused) && focused !== container && focused !== edge
  if (staysInside && edge) return
  event.preventDefault()
  const next = event.shiftKey ? elements.at(-1) : elements[0]
  next?.focus()
}

/** What lies behind a modal must not take the keys that a person types into it. */
function bringFocusBack(event: FocusEvent): void {
  const container = activeTraps.at(-1)
  if (container && event.target instanceof Node && !container.contains(event.target)) focusInside(container)
}

function trapFocus(container: HTMLElement): () => void {
  if (activeTraps.length === 0) {
    document.addEventListener('keydown', wrapTab)
    document.addEventListener('focusin', bringFocusBack)
  }
  activeTraps.push(container)
  focusInside(container)
  // A control that disappears, or can't be used any more, takes the focus with it.
  const observer = new MutationObserver(() => {
    if (activeTraps.at(-1) === container) focusInside(container)
  })
  observer.observe(container, { subtree: true, childList: true, attributeFilter: ['disabled'] })
  return () => {
    observer.disconnect()
    activeTraps.splice(activeTraps.lastIndexOf(container), 1)
    const next = activeTraps.at(-1)
    if (next) {
      focusInside(next)
    } else {
      document.removeEventListener('keydown', wrapTab)
      document.removeEventListener('focusin', bringFocusBack)
    }
  }
}

/** Keeps the keyboard focus inside the container while active, and leaves it where it is afterwards. */
export function useFocusTrap(container: RefObject<HTMLElement | null>, isActive: boolean): void {
  useLayoutEffect(() => {
    return isActive && container.current ? trapFocus(container.current) : undefined
  }, [container, isActive])
}
