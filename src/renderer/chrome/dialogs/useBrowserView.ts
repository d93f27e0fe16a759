import { type RefObject, useEffect } from 'react'
import { sendCommand } from '../../foundation/commands/commandBus'
import type { CommandName } from '../../foundation/commands/commandTable'
import { embeddingDialogId } from '../../foundation/screen/interfaceConstants'

/**
 * Has the main process lay a web page over the element, from the moment that `show` turns true: a dialog waits for
 * the end of its opening animation, because the page wouldn't fly in with it.
 */
export function useBrowserView(
  viewRef: RefObject<HTMLElement | null>,
  show: boolean,
  showViewCommand: CommandName,
  hideViewCommand: CommandName,
): void {
  useEffect(() => {
    const area = viewRef.current
    if (!show || !area) return
    const dialog = area.closest('[role=dialog]')
    if (dialog) dialog.id = embeddingDialogId
    const measure = () => {
      const { x, y, width, height } = area.getBoundingClientRect()
      return { x, y, width, height }
    }
    const follow = () => sendCommand('resizeBrowserView', measure())
    const { x, y, width, height } = measure()
    sendCommand(showViewCommand, x, y, width, height)
    addEventListener('resize', follow)
    // In a low window the dialog scrolls.
    addEventListener('scroll', follow, true)
    return () => {
      removeEventListener('resize', follow)
      removeEventListener('scroll', follow, true)
      sendCommand(hideViewCommand)
    }
  }, [viewRef, show, showViewCommand, hideViewCommand])
}
