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

/** What is being typed in a field, such as a scene's title, goes into the project when that is left. */
export function leaveField(): void {
  // A window in the background would tell nobody of it, and its fields have been left already.
  if (!globalThis.document?.hasFocus()) return
  const { activeElement } = document
  if (activeElement instanceof HTMLInputElement) activeElement.blur()
}
