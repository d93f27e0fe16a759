// The browser's interface to input methods, which the types of the DOM don't hold yet.

interface HTMLElement {
  /** Counts from the next time that the element gets the focus. */
  editContext: EditContext | null
}

interface EditContextEventMap {
  compositionstart: CompositionEvent
  compositionend: CompositionEvent
  textupdate: Event & { readonly text: string }
}

interface EditContext extends EventTarget {
  readonly text: string
  updateText(start: number, end: number, text: string): void
  updateSelection(start: number, end: number): void
  updateControlBounds(bounds: DOMRect): void
  updateSelectionBounds(bounds: DOMRect): void
  addEventListener<Type extends keyof EditContextEventMap>(
    type: Type,
    listener: (event: EditContextEventMap[Type]) => void,
  ): void
}

declare const EditContext: new () => EditContext
