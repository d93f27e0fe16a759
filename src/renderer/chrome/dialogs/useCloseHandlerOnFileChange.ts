import { useEffect, useEffectEvent } from 'react'
import { registerHandlers, unregisterHandlers } from '../../foundation/commands/commandBus'

/** Closes a modal when what it was opened for is about to be replaced. */
export function useCloseHandlerOnFileChange(isOpen: boolean, onClose: () => void): void {
  const closeModal = useEffectEvent(onClose)
  useEffect(() => {
    if (!isOpen) return
    const close = () => closeModal()
    const handlers = registerHandlers({
      newProject: close,
      openFile: close,
      importFile: close,
      importFromKelvista: close,
    })
    return () => unregisterHandlers(handlers)
  }, [isOpen])
}
