import type { ReactNode } from 'react'
import { isFenraVST } from '../../../../engine/effects'
import { ToggleSwitch } from '../../../chrome/controls/ToggleSwitch'
import { useProjectStore } from '../../../editor/useProjectStore'
import { propertiesPanelStrings } from '../../../resources/effectTexts'
import { strings } from '../../../resources/strings'
import { getEffectLook } from '../effectLook'
import { useSelectedEffect } from '../selectedEffect'
import { EffectPresetSelector } from './EffectPresetSelector'
import styles from './editors.module.css'

interface EffectEditorProps {
  /** Only a plug-in can be anything but healthy. */
  health?: 'healthy' | 'loading' | 'problem'
  children: ReactNode
}

/** What stands around the controls of every effect. Its three parts fill the rows of the bin. */
export function EffectEditor({ health = 'healthy', children }: EffectEditorProps) {
  const { vstEditor, index, effectId } = useSelectedEffect()
  const isOn = useProjectStore(state => state.effectEnableState[index])
  const { title, accentColors } = getEffectLook(effectId)
  return (
    <>
      <div className={styles.header}>
        <ToggleSwitch
          isChecked={isOn && health !== 'loading'}
          disabled={health !== 'healthy'}
          backgroundColorOnStart={accentColors.start}
          backgroundColorOnEnd={accentColors.end}
          tooltip={strings.tooltips.effectToggleTooltip}
          onChange={() => vstEditor.setEffectEnabled(index, !isOn)}
        />
        <div className={styles.title}>{title}</div>
      </div>
      <div className={`${styles.body} ${!isOn && isFenraVST(effectId) ? styles.off : ''}`}>
        <EffectPresetSelector disabled={health !== 'healthy'} />
        <div className={styles.column}>{children}</div>
      </div>
      <RemoveEffectButton onClick={() => vstEditor.removeEffect(index)} />
    </>
  )
}

function RemoveEffectButton({ onClick }: { onClick: () => void }) {
  const count = useProjectStore(state => state.appliedEffects.length)
  return (
    <button type="button" className={styles.remove} value={count} onClick={onClick}>
      {propertiesPanelStrings.removeEffectButtonText}
    </button>
  )
}
