type LinkClick = Pick<MouseEvent, 'metaKey' | 'altKey' | 'ctrlKey' | 'shiftKey' | 'button' | 'preventDefault'>

/** For buttons drawn as links: only a plain click is ours, every other one is left to the browser. */
export function handleLinkClick<Click extends LinkClick>(
  event: Click,
  onClick: ((event: Click) => void) | undefined,
  openLinkInNewTab: boolean,
): void {
  const hasModifier = event.metaKey || event.altKey || event.ctrlKey || event.shiftKey
  if (!onClick || openLinkInNewTab || hasModifier || event.button !== 0) return
  onClick(event)
  event.preventDefault()
}
