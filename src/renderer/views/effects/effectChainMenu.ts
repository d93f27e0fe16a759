// What the menu of saved effect chains lists, and what its entries do.
import type { DropdownOption } from '../../chrome/controls/dropdown/Dropdown'
import type { VstEditor } from '../../model/project/effects/VstEditor'
import { strings } from '../../resources/strings'
import { askForName, confirm } from '../controls/presetChoices'

const texts = strings.effectChains
const ids = { save: 'save-effect-chain', delete: 'delete-effect-chain', clear: 'clear-effects' }

/** A chain is the current one only as long as the effects sound like it. */
export function forgetModifiedChain({ effectChains }: VstEditor): void {
  const id = effectChains.currentEffectChain
  if (id && effectChains.effectChainIsModified(id)) effectChains.currentEffectChain = ''
}

/** A project that is opened next often has the same effects. */
export function takeOverChain(from: VstEditor, to: VstEditor): void {
  to.effectChains.currentEffectChain ||= from.effectChains.currentEffectChain
  forgetModifiedChain(to)
}

export function getChainOptions(vstEditor: VstEditor): DropdownOption[] {
  const { effectChains } = vstEditor
  const current = effectChains.currentEffectChain
  const isEmpty = vstEditor.getEffects().length === 0
  return [
    ...effectChains
      .getEffectChainNamesAndIds()
      .map(({ id, name }) => ({ id, label: name, isSelected: id === current })),
    { id: ids.save, label: texts.save, isSectionStart: true, disabled: isEmpty },
    { id: ids.delete, label: texts.delete, disabled: !current },
    { id: ids.clear, label: texts.clearAllEffects, isSectionStart: true, disabled: isEmpty },
  ]
}

export async function chooseChainOption(vstEditor: VstEditor, id: string): Promise<void> {
  const { effectChains } = vstEditor
  if (id === ids.clear) vstEditor.removeAllEffects()
  else if (id === ids.save) {
    const taken = effectChains.getEffectChainNamesAndIds().map(({ id, name }) => ({ id, label: name }))
    const answer = await askForName(texts.newTitle, taken, name =>
      confirm(texts.overwriteTitle, texts.overwritePrompt(name)),
    )
    if (answer) effectChains.currentEffectChain = effectChains.saveCurrentValuesAsEffectChain(answer.name)
  } else if (id === ids.delete) {
    const doomed = effectChains.currentEffectChain
    if (!(await confirm(texts.deleteTitle, texts.deleteLabel))) return
    effectChains.deleteEffectChain(doomed)
    effectChains.currentEffectChain = ''
  } else {
    await effectChains.setCurrentValuesFromEffectChain(id)
    // A chain of nothing but effects that are gone is deleted on the way.
    const exists = effectChains.getEffectChainNamesAndIds().some(chain => chain.id === id)
    effectChains.currentEffectChain = exists ? id : ''
  }
  forgetModifiedChain(vstEditor)
}
