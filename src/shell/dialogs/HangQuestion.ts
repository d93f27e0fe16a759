import type { Window } from '../windows/Window'
import type { DialogOwner, Dialogs } from './Dialogs'

/** Asks whether to end a page that hangs. The window isn't held meanwhile: its page may come back at any moment. */
export class HangQuestion {
  private readonly dialogs: Dialogs
  private readonly name: string
  private readonly open = new Map<Window, () => void>()

  constructor(dialogs: Dialogs, name: string) {
    this.dialogs = dialogs
    this.name = name
  }

  /** True to end it. A question that is open already comes forward instead: it may have got behind its window. */
  async ask(window: Window, isOver: AbortSignal): Promise<boolean> {
    const bringForward = this.open.get(window)
    if (bringForward) {
      bringForward()
      return false
    }
    const owner: DialogOwner = {
      isVisible: true,
      findBounds: () => window.findBounds(),
      holdForDialog: ({ bringForward }) => {
        this.open.set(window, bringForward)
        return () => this.open.delete(window)
      },
    }
    const { response } = await this.dialogs.showMessageBox(
      {
        type: 'warning',
        title: `${this.name} Is Not Responding`,
        message: `${this.name} is not responding.`,
        detail: 'You can wait for it, or end it now. If you end it, your latest changes may be lost.',
        buttons: ['End Now', 'Wait'],
        defaultId: 1,
        cancelId: 1,
        isUnasked: true,
        signal: isOver,
      },
      owner,
    )
    return response === 0
  }
}
