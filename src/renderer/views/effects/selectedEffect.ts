import { useShallow } from 'zustand/react/shallow'
import { type ProjectState, useProjectStore } from '../../editor/useProjectStore'
import type { VstEditor } from '../../model/project/effects/VstEditor'

export interface SelectedEffect {
  vstEditor: VstEditor
  /** Its place in the chain. */
  index: number
  effectId: string
}

export const getSelectedEffect = (state: ProjectState): SelectedEffect => ({
  vstEditor: state.vstEditor as VstEditor,
  index: state.selectedEffectIndex,
  effectId: state.selectedEffect as string,
})

/** For what stands in an effect's editor, which is drawn only while there is one. */
export const useSelectedEffect = () => useProjectStore(useShallow(getSelectedEffect))

/** As the engine says it. Only built-in effects have such values. */
export const useParameterText = (parameterName: string) =>
  useProjectStore(state => state.currentEffectValues[parameterName])
