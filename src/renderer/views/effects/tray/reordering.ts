import { getState, useProjectStore } from '../../../editor/useProjectStore'

/** Where the item at `index` stands once the one at `from` has moved to `to`. */
export function getPlaceAfterMove(index: number, from: number, to: number): number {
  if (index === from) return to
  if (from < index && index <= to) return index - 1
  if (to <= index && index < from) return index + 1
  return index
}

/** What was selected stays so. */
export function moveEffect(from: number, to: number): void {
  const { vstEditor, selectedEffectIndex } = getState()
  if (from === to) return
  useProjectStore.setState({ selectedEffectIndex: getPlaceAfterMove(selectedEffectIndex, from, to) })
  vstEditor?.reorderEffects(from, to)
}

/** Keys that move with their effects. A plug-in can be in the chain several times. */
export const getEffectKeys = (effectIds: readonly string[]) =>
  effectIds.map((id, index) => `${effectIds.slice(0, index).filter(other => other === id).length} ${id}`)
