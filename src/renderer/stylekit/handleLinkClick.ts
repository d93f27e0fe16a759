import { buttonNumbers } from '../foundation/constants'

type LinkClick = Pick<MouseEvent, 'metaKey' | 'altKey' | 'ctrlKey' | 'shiftKey' | 'button' | 'preventDefault'>

/** For buttons drawn as links: only a plain click is ours, every other one is left to the browser. */
export function handleLinkClick<Click extends LinkClick>(
  event: Click,
  onClick: ((event: Click) => void) | undefined,
  openLinkInNewTab: boolean,
): void {
  const hasModifier = event.metaKey || event.altKey || event.ctrlKey || event.shiftKey
  const isPlain = event.button === buttonNumbers.leftButton && !hasModifier
  if (!onClick || openLinkInNewTab || !isPlain) return
  onClick(event)
  event.preventDefault()
}
