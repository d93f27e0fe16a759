import { useProjectStore } from '../../../editor/useProjectStore'
import { isVSTActiveAndHealthy, isVSTLoading, isVSTMissing } from '../../../effects/pluginHealth'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { strings } from '../../../resources/strings'
import { getEffectLook } from '../effectLook'
import { WavesPicture } from '../panelGlyphs'
import { useSelectedEffect } from '../selectedEffect'
import { EffectEditor } from './EffectEditor'
import styles from './editors.module.css'

const texts = strings.customEffect

/** The editor of a plug-in: how it is, and the way to its own window. */
export function CustomEffect() {
  const { vstEditor, index, effectId } = useSelectedEffect()
  const state = useProjectStore(state => state.customEffectStates[index])
  const { title, accentColors } = getEffectLook(effectId)
  const name = <span className={styles.pluginName}>{title}</span>

  if (state && isVSTLoading(state)) {
    return (
      <EffectEditor health="loading">
        <p className={styles.loading} role="status">
          {texts.loadingVST.beforeEffectName} {name} {texts.loadingVST.afterEffectName}
        </p>
      </EffectEditor>
    )
  }

  if (state && isVSTActiveAndHealthy(state)) {
    return (
      <EffectEditor>
        <div className={styles.healthy} style={{ color: accentColors.start }}>
          <WavesPicture />
          <button type="button" className={styles.action} onClick={() => vstEditor.toggleGUIShown(index)}>
            {texts.showEffectButton}
          </button>
        </div>
      </EffectEditor>
    )
  }

  const isMissing = state && isVSTMissing(state)
  const { beforeEffectName, afterEffectName, helpText } = isMissing ? texts.missingVst : texts.crashedVst
  const mend = () =>
    isMissing ? sendLocalCommand('loadVstFromFileAtIndex', index) : vstEditor.reloadEffect(index)
  return (
    <EffectEditor health="problem">
      <div className={styles.problem}>
        <div role="alert">
          <p>
            {beforeEffectName} {name}
            {isMissing && ' '}
            {afterEffectName}
          </p>
          <p>{helpText}</p>
        </div>
        <button type="button" className={styles.action} onClick={mend}>
          {isMissing ? texts.locateEffectButton : texts.reloadEffectButton}
        </button>
        {texts.orText}
      </div>
    </EffectEditor>
  )
}
