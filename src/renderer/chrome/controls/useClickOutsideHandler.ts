import { type RefObject, useEffect, useEffectEvent } from 'react'
import { registerHandlers, unregisterHandlers } from '../../foundation/commands/commandBus'
import { elementHasParentWithClass } from '../../foundation/screen/elements'
import { classNames } from '../../foundation/screen/interfaceConstants'

/** A mouse press, or what stands for one: only its target matters. */
export type Press = Pick<MouseEvent, 'target'>

/**
 * The one rule by which open dropdowns, flyouts and menus close. Dialogs keep presses from reaching the
 * document and report them with the command "clickOutside" instead.
 */
export function useClickOutsideHandler(
  element: RefObject<Element | null>,
  onOutside: (press: Press) => void,
  attached = true,
  onInside?: (press: Press) => void,
  portalClassName?: string,
): void {
  const handlePress = useEffectEvent((press: Press) => {
    const watched = element.current
    const target = press.target instanceof Node ? press.target : null
    if (clickShouldBeIgnored(watched, target, portalClassName)) return
    if (watched === null || watched.contains(target)) onInside?.(press)
    else onOutside(press)
  })

  useEffect(() => {
    if (!attached) return
    const onMouseDown = (event: MouseEvent) => handlePress(event)
    const handlers = registerHandlers({
      clickOutside: (_event, press) => handlePress(press),
      resetUi: () => handlePress({ target: document.getElementById('app') }),
    })
    document.addEventListener('mousedown', onMouseDown)
    return () => {
      document.removeEventListener('mousedown', onMouseDown)
      unregisterHandlers(handlers)
    }
  }, [attached])
}

/** A press in a dialog (or in a portal of the given class) concerns only what lies in there too. */
export function clickShouldBeIgnored(
  watched: Element | null,
  target: Node | null,
  portalClassName?: string,
): boolean {
  const pressed = target instanceof Element ? target : (target?.parentElement ?? null)
  return [classNames.basicModal, portalClassName].some(
    name =>
      name !== undefined &&
      elementHasParentWithClass(pressed, name) &&
      !elementHasParentWithClass(watched, name),
  )
}
