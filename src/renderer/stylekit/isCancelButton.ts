import { strings } from '../resources/strings'

/** By its text, which is the same in all dialogs. */
export function isCancelButton(element: EventTarget | null | undefined): boolean {
  return element instanceof HTMLButtonElement && element.textContent === strings.cancel
}
