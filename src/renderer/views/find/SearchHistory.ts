/** Undo and redo for the find box. It holds the texts that were used, not every letter typed. */
export class SearchHistory {
  private readonly undoStack: string[] = []
  private readonly redoStack: string[] = []

  remember(text: string): void {
    if (text !== '' && text !== this.undoStack.at(-1)) this.undoStack.push(text)
  }

  /** Returns the text to show instead of the current one. */
  undo(current: string): string {
    if (this.undoStack.at(-1) === current) this.undoStack.pop()
    if (current !== '') this.redoStack.push(current)
    return this.undoStack.at(-1) ?? ''
  }

  redo(current: string): string {
    const text = this.redoStack.pop() ?? current
    this.remember(text)
    return text
  }
}
