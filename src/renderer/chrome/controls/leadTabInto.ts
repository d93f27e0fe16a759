/**
 * The `ref` of what opens at a command, or beside the button that opens it: the next Tab leads into it, wherever it
 * stands in the page. Whoever is typing goes on.
 */
export function leadTabInto(element: HTMLElement | null): void {
  const focused = document.activeElement as HTMLElement | null
  if (!element || focused?.editContext || focused?.matches('input, select, textarea, [contenteditable]'))
    return
  element.tabIndex = -1
  element.focus({ preventScroll: true })
}
