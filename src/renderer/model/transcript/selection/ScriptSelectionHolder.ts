import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { hasSameContent } from '../hasSameContent'
import type { ScriptSelection } from './ScriptSelection'

/** The one script selection of this process. It outlives the project that it was made in. */
export const ScriptSelectionHolder: { value: ScriptSelection | null } = { value: null }

export function setScriptingSelectionValues(selection: ScriptSelection | null): void {
  if (hasSameContent(selection, ScriptSelectionHolder.value)) return
  ScriptSelectionHolder.value = selection
  sendLocalCommand('scriptingSelectionChanged', selection)
}
