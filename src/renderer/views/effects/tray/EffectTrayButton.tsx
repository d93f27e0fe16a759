import type { CSSProperties, MouseEventHandler, PointerEventHandler } from 'react'
import { isFenraEffect } from '../../../../engine/effects'
import { WarningTriangle } from '../../../chrome/pictures/WarningTriangle'
import { useProject, useProjectStore } from '../../../editor/useProjectStore'
import { isVSTActiveAndHealthy, isVSTLoading } from '../../../effects/pluginHealth'
import { accessibilityStrings } from '../../../resources/accessibility'
import { useFeatureSwitchStore } from '../../../stores/useFeatureSwitchStore'
import { getEffectLook, getPluginName } from '../effectLook'
import { NewTag } from '../Tag'
import styles from './EffectsTray.module.css'

interface EffectTrayButtonProps {
  effectId: string
  index: number
  isSelected: boolean
  isLifted: boolean
  /** Pixels down from its place. */
  shift: number
  onClick: MouseEventHandler
  onPointerDown: PointerEventHandler
}

export function EffectTrayButton({
  effectId,
  index,
  isSelected,
  isLifted,
  shift,
  ...handlers
}: EffectTrayButtonProps) {
  const isOff = useProjectStore(state => !state.effectEnableState[index])
  const tagsNewEffects = useFeatureSwitchStore(switches => switches.useFenraEffects)
  const { shortTitle, accentColors } = getEffectLook(effectId)
  return (
    <button
      type="button"
      className={`${styles.button} ${isOff ? styles.off : ''} ${isLifted ? styles.lifted : ''}`}
      style={{ translate: `0 ${shift}px`, '--accent': accentColors.start } as CSSProperties}
      title={shortTitle}
      aria-label={accessibilityStrings.effectTrayButton.effectLabel(shortTitle, isOff, isSelected)}
      aria-pressed={isSelected}
      {...handlers}
    >
      <EffectIcon effectId={effectId} index={index} />
      <span className={styles.title}>{shortTitle}</span>
      {tagsNewEffects && isFenraEffect(effectId) && <NewTag />}
    </button>
  )
}

function EffectIcon({ effectId, index }: { effectId: string; index: number }) {
  const { recentEffectsManager } = useProject().vstEditor
  const pluginState = useProjectStore(state => state.customEffectStates[index])
  const Glyph = getEffectLook(effectId).smallImageGlyph
  if (!pluginState || isVSTLoading(pluginState)) return <Glyph />
  if (!isVSTActiveAndHealthy(pluginState)) return <WarningTriangle />
  const recent = recentEffectsManager.findRecentEffectByVstId(getPluginName(effectId))
  if (recent.isErr()) return <Glyph />
  return <img src={recent.value.iconData} width={36} height={36} alt="" draggable={false} />
}
