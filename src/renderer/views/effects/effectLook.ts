/*
 * Finds the look for an effect id: a built-in effect has its own constants and titles, and the
 * others share the Custom look under a name taken from their id.
 */
import { isFenraVST, vstPrefix } from '../../../engine/effects'
import { effectConstants } from '../../effects/effectConstants'
import { propertiesPanelStrings } from '../../resources/effectTexts'

/**
 * VSTEffect-Tube becomes Tube; a name without the prefix comes back as it is.
 */
export const getPluginName = (effectId: string) =>
  effectId.startsWith(vstPrefix) ? effectId.slice(vstPrefix.length) : effectId

/** The names, pictures and colours of any effect, built in or not. */
export function getEffectLook(effectId: string) {
  if (isFenraVST(effectId)) {
    const { title, shortTitle } = propertiesPanelStrings[effectId]
    return { ...effectConstants[effectId], title, shortTitle }
  }
  const { main } = effectConstants.Custom.accentColors
  const title = getPluginName(effectId)
  return { ...effectConstants.Custom, accentColors: { start: main, end: main }, title, shortTitle: title }
}
