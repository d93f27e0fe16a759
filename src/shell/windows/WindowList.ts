import type { WindowOptions } from '../Shell'
import { Window, type WindowContext } from './Window'

/** The open windows of the application. */
export class WindowList {
  private readonly context: WindowContext
  private readonly onAllClosed: () => void
  private readonly windows = new Map<number, Window>()
  private lastFocused: Window | undefined
  private lastId = 0

  constructor(context: WindowContext, onAllClosed: () => void) {
    this.context = context
    this.onAllClosed = onAllClosed
  }

  create(options: WindowOptions = {}): Window {
    const window = new Window(++this.lastId, options, this.context)
    this.windows.set(window.id, window)
    window.onFocus(() => {
      this.lastFocused = window
    })
    window.onClosed(() => {
      this.windows.delete(window.id)
      if (this.lastFocused === window) this.lastFocused = undefined
      if (!this.windows.size) this.onAllClosed()
    })
    return window
  }

  get(id: number): Window | undefined {
    return this.windows.get(id)
  }

  getAll(): Window[] {
    return [...this.windows.values()]
  }

  getFocused(): Window | undefined {
    return this.lastFocused ?? this.getAll().find(window => window.isVisible)
  }

  /** Asks each window; false when one stays open. */
  async closeAll(): Promise<boolean> {
    for (const window of this.getAll()) await window.requestClose()
    return !this.windows.size
  }
}
