import { err, ok, type Result } from 'neverthrow'

/** A point of the window in the drawing's own coordinates; an error when the drawing isn't shown. */
export function coordinateTransform(
  point: { x: number; y: number },
  drawing: SVGGraphicsElement,
): Result<DOMPoint, undefined> {
  const toScreen = drawing.getScreenCTM()
  return toScreen ? ok(new DOMPoint(point.x, point.y).matrixTransform(toScreen.inverse())) : err(undefined)
}

/** Whether the element or one of its ancestors has the class; an event's target may be the document itself. */
export function elementHasParentWithClass(element: EventTarget | null, className: string): boolean {
  return element instanceof Element && element.closest(`.${CSS.escape(className)}`) !== null
}

/** Lets the focused field keep what has been typed so far, as when the user looks into another window. */
export function keepTypedText(): void {
  const field = globalThis.document?.activeElement
  if (field?.matches('input:not([type=number])'))
    field.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
}
