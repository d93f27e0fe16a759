import { classNames } from '../../foundation/screen/interfaceConstants'

const controls = `button, a, [role=button], [role=option], [role=menu] [role^=menuitem], .${classNames.basicModal}`
/** Milliseconds. Clicks that go on for longer are a series, and each is meant. */
const longestTripleClick = 1000

interface Pressed {
  readonly control: Element | null
  /** What the control is for, where that can change. */
  readonly value: string | null | undefined
  readonly time: number
}

/**
 * The first half of a double click may bring something else under the pointer, for which the second half isn't meant.
 * So that counts only on the same control, while its `value` is the same.
 */
export function refuseStrayClicks(): () => void {
  const listening = new AbortController()
  const options = { signal: listening.signal, capture: true }
  /** None where another window or a context menu may have got it. */
  let first: Pressed | null = null

  const take = (event: MouseEvent) => {
    const pressed = describe(event)
    if (event.type === 'mousedown' && event.detail === 1) first = event.button === 0 ? pressed : null
    if (event.button !== 0 || event.detail < 2 || (first && isSame(first, pressed))) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of ['mousedown', 'click', 'dblclick'] as const) window.addEventListener(type, take, options)
  window.addEventListener('blur', () => (first = null), { signal: listening.signal })
  return () => listening.abort()
}

function describe({ target, timeStamp }: MouseEvent): Pressed {
  const control = target instanceof Element ? target.closest(controls) : null
  return { control, value: control?.getAttribute('value'), time: timeStamp }
}

const isSame = (first: Pressed, now: Pressed) =>
  (first.control === now.control && first.value === now.value) || now.time - first.time > longestTripleClick
